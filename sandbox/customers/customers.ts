import type { Account } from '../money/ledger'
import type { Person } from '../people/people'
import type { Project } from '../projects/project'
import type { Projects } from '../projects/projects'
import { Refusal } from '../refusal'

/** Somebody whom a merchant may get to know, and since when. */
export interface Customer {
  person: Person
  /** What they have looked at. */
  project?: Project
  time: number
}

const MINUTE = 60_000
const MONTH = 30 * 1440
const MANY = 6

/** Who has come across whose projects without applying, and whom merchants have got to know by spending a card. */
export class Customers {
  private readonly looks: Customer[] = []
  private readonly met = new Map<string, number>()
  private readonly began = Date.now()

  constructor(private readonly world: { readonly people: readonly Person[], readonly projects: Projects }) {}

  /** Somebody reads a project's page. */
  look(person: Person, project: Project) {
    if (project.publisher === person) return
    const before = this.looks.findIndex(look => look.person === person && look.project === project)
    if (before >= 0) this.looks.splice(before, 1)
    this.looks.push({ person, project, time: Date.now() })
  }

  /** How many have read a project's page. */
  count(project: Project) {
    return project.viewers + this.looks.filter(look => look.project === project).length
  }

  /** The latest first; somebody stands there once for each project. */
  viewers(merchant: Person): Customer[] {
    const own = this.world.projects.of(merchant.id)
    const applied = new Set(own.flatMap(project => this.world.projects.applicationsTo(project)).map(({ person }) => person))
    const earlier = own.flatMap(project => this.earlierLooks(project))
    return [...this.looks.filter(({ project }) => project!.publisher === merchant), ...earlier]
      .filter(({ person }) => !applied.has(person) && !person.isGone).sort((a, b) => b.time - a.time)
  }

  /** People who look for work and have had nothing to do with the merchant. */
  talents(merchant: Person): Customer[] {
    const known = new Set(this.viewers(merchant).map(({ person }) => person))
    return this.ordinary.filter(person => person !== merchant && !known.has(person))
      .map(person => ({ person, time: this.began - person.id * 7919 % MONTH * MINUTE })).sort((a, b) => b.time - a.time)
  }

  /** With a card that is spent once, however often it is asked. */
  meet(how: 'unlock' | 'contact', merchant: Person, purse: Account, person: Person) {
    const card = `${how}_card` as const
    if (!purse.move({ what: 'purchase', belongsTo: `${how} ${person.id}`, changes: { [card]: -1 } })) {
      throw new Refusal(8101, `${how === 'unlock' ? '解锁卡' : '联系卡'}数量不足`)
    }
    const key = `${how} ${merchant.id} ${person.id}`
    if (!this.met.has(key)) this.met.set(key, Date.now())
  }

  hasMet(how: 'unlock' | 'contact', merchant: Person, person: Person) {
    return this.met.has(`${how} ${merchant.id} ${person.id}`)
  }

  private get ordinary() {
    return this.world.people.filter(({ business, isGone }) => !business && !isGone)
  }

  private earlierLooks(project: Project): Customer[] {
    const { ordinary } = this
    const number = Number(project.id)
    return Array.from({ length: project.viewers ? 2 + project.viewers % MANY : 0 }, (_, index) => ({
      person: ordinary[(number * 3 + index * 5) % ordinary.length]!, project, time: this.began - (number * 104_729 + index * 7919) % MONTH * MINUTE,
    })).filter(({ person }) => person !== project.publisher)
  }
}
