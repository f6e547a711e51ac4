import { Refusal } from '../refusal'
import type { Person } from '../world'
import type { Project } from './project'
import { seedProjects } from './seed'
import { seedSpecials } from './specials'
import type { TrialName } from './trials'

export interface Application {
  id: number
  person: Person
  project: Project
}

/** All projects, and what people have done with them. */
export class Projects {
  /** Highest score first. */
  readonly all: Project[]
  /** Each shows one thing, under its name. A test may change any other too: `Object.assign(byId(1001), { refusal: '名额已满' })`. */
  readonly trial: Record<TrialName, Project>
  readonly applications: Application[] = []
  /** From earlier rounds: people still talk about them, and may apply again. */
  readonly earlier: Application[] = []
  readonly favourites: { person: Person, project: Project }[] = []
  private readonly ids: Map<string, Project>

  /** `banned` has been shut out as a publisher. */
  constructor(businesses: Person[], neighbour: Person, readonly banned: Person) {
    const { ofNeighbour, trial, today } = seedSpecials(businesses, neighbour, banned)
    this.trial = trial
    this.all = [...seedProjects(businesses), ...ofNeighbour, ...Object.values(trial)].sort((a, b) => b.score - a.score)
    this.ids = new Map([...this.all, ...today].map(project => [String(project.id), project]))
  }

  find(id: number | string) {
    const project = this.ids.get(String(id))
    return project?.gone ? undefined : project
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

  applicationBy(id: string) {
    return [...this.applications, ...this.earlier].find(made => String(made.id) === id)
  }

  isFavourite(person: Person | undefined, project: Project) {
    return this.favourites.some(kept => kept.person === person && kept.project === project)
  }
}

/** Whether somebody may take part in it; what is not known of a person speaks for them. */
export function suits({ genderRequirement, ageMin = 0, ageMax = Infinity }: Project, person: Person | undefined) {
  const sex = person?.sex && (person.sex === 1 ? '男' : '女')
  const age = ageOf(person)
  return (!genderRequirement || !sex || genderRequirement === sex) && (!age || age >= ageMin && age <= ageMax)
}

export function ageOf({ birthDate }: Partial<Person> = {}) {
  if (!birthDate) return undefined
  const [day, born] = [new Date(), new Date(birthDate)]
  const hadBirthday = day.getMonth() * 31 + day.getDate() >= born.getMonth() * 31 + born.getDate()
  return day.getFullYear() - born.getFullYear() - (hadBirthday ? 0 : 1)
}
