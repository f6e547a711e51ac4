import type { Application } from '../applications/application'
import { EarlierApplications } from '../applications/earlier'
import type { Person } from '../people/people'
import type { SeededPeople } from '../people/seed'
import { Refusal } from '../refusal'
import { Status, type Project } from './project'
import { seedProjects } from './seed'
import { seedSpecials } from './specials'
import type { TrialName } from './trials'

/** So many has 小满 kept before: every so many-th, which are of many trades. */
const [KEPT, STEP] = [23, 67]

/** All projects, and what people have done with them. */
export class Projects {
  /** Highest score first; also those that only their publishers see. */
  readonly all: Project[]
  /** Each shows one thing, under its name. A test may change any other too: `Object.assign(byId(1001), { refusal: '名额已满' })`. */
  readonly trial: Record<TrialName, Project>
  readonly applications: Application[] = []
  readonly earlier: EarlierApplications
  /** The newest last. */
  readonly favourites: { person: Person, project: Project }[]
  private turns = 0
  /** Hears of what waits for its review. */
  onPublished?: (project: Project) => void
  private readonly ids: Map<string, Project>

  constructor(private readonly people: SeededPeople) {
    const { ofNeighbour, trial, today } = seedSpecials(people)
    this.trial = trial
    this.all = [...seedProjects(people.businesses), ...ofNeighbour, ...Object.values(trial)].sort((a, b) => b.score - a.score)
    this.ids = new Map([...this.all, ...today].map(project => [String(project.id), project]))
    this.earlier = new EarlierApplications(this.all, people)
    this.favourites = Array.from({ length: KEPT }, (_, index) => ({ person: people.me, project: this.all[(index + 1) * STEP]! }))
  }

  /** Shut out as a publisher. */
  get banned() {
    return this.people.banned
  }

  /** Those that people can come across. */
  get listed() {
    return this.all.filter(({ status }) => status === Status.active)
  }

  /** Another one comes first each time, where coins are earned by looking at it. */
  inTurn<T>(list: readonly T[]): T[] {
    const first = this.turns++ % list.length
    return [...list.slice(first), ...list.slice(0, first)]
  }

  /** Begins every list. */
  add(project: Omit<Project, 'id' | 'score'>): Project {
    const added = { ...project, id: Math.max(...this.all.map(({ id }) => Number(id))) + 1, score: this.all[0]!.score + 1 }
    this.all.unshift(added)
    this.ids.set(String(added.id), added)
    this.onPublished?.(added)
    return added
  }

  /** A refreshed project stands first again. */
  raise(project: Project) {
    project.score = this.all[0]!.score + 1
    this.all.sort((a, b) => b.score - a.score)
  }

  /** Whatever has become of it, for its publisher alone. */
  own(publisher: Person, id: number | string): Project {
    const project = this.ids.get(String(id))
    if (project?.publisher !== publisher) throw new Refusal(404, '项目不存在')
    return project
  }

  find(id: number | string) {
    const project = this.ids.get(String(id))
    return project?.gone || project?.status !== Status.active ? undefined : project
  }

  byId(id: number | string): Project {
    const project = this.find(id)
    if (!project) throw new Refusal(404, '项目不存在或已下架')
    return project
  }

  of(publisherId: number | string) {
    return this.all.filter(({ publisher }) => String(publisher.id) === String(publisherId)).sort((a, b) => Number(b.id) - Number(a.id))
  }

  application(person: Person | undefined, project: Project) {
    return this.applications.find(made => made.person === person && made.project === project)
  }

  /** Those that somebody has sent, the earlier ones last. */
  applicationsOf(person: Person): Application[] {
    return [...this.applications, ...this.earlier.talked].filter(made => made.person === person)
  }

  /** The earlier ones last. */
  applicationsTo(project: Project): Application[] {
    return [...this.applications.filter(made => made.project === project), ...this.earlier.to(project)]
  }

  applicationBy(id: string) {
    const isMeant = (made: Application) => String(made.id) === id
    return [...this.applications, ...this.earlier.talked].find(isMeant) ?? this.earlier.all.find(isMeant)
  }

  isFavourite(person: Person | undefined, project: Project) {
    return this.favourites.some(kept => kept.person === person && kept.project === project)
  }
}
