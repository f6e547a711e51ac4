import { applicantTalks, endOf, PAUSE, publisherTalks, type Talk } from '../conversations/talks'
import type { Person } from '../people/people'
import type { SeededPeople } from '../people/seed'
import { suits, type Project } from '../projects/project'
import type { Application } from './application'

const FIRST_ID = 40_001
/** Fewer than this have applied to a project without a word; their ids leave room for ten. */
const MANY = 7
const MINUTE = 60_000
const TWO_MONTHS = 60 * 24 * 60

interface EarlierApplication extends Application {
  time: number
}

/** The two have talked about it since. */
interface TalkedApplication extends EarlierApplication {
  talk: Talk
}

/** Who applied to what before the sandbox started. They may apply again; conversations and accounts agree with it. */
export class EarlierApplications {
  private readonly now = Date.now()
  private made?: TalkedApplication[]

  constructor(private readonly projects: readonly Project[], private readonly people: SeededPeople) {}

  get all() {
    return this.projects.flatMap(project => this.to(project))
  }

  /** There are thousands of silent ones, so they are made for one project at a time. */
  to(project: Project): EarlierApplication[] {
    const applicants = this.people.applicants.filter(person => suits(project, person))
    const number = Number(project.id)
    const silent = Array.from({ length: Math.min(project.viewers % MANY, applicants.length) }, (_, index) => {
      const minutes = (number * 7919 + index * 104_729) % TWO_MONTHS
      return { id: number * 10 + index, person: applicants[(number + index) % applicants.length]!, project, time: this.now - minutes * MINUTE }
    })
    return [...this.talked.filter(made => made.project === project), ...silent]
  }

  /** 小满 and others have applied to 阿泽's projects, and 小满 to those of many businesses. */
  get talked() {
    if (this.made) return this.made
    const { me, applicants } = this.people
    const made: TalkedApplication[] = []
    const add = (person: Person, project: Project, talk: Talk, end: number) =>
      made.push({ id: FIRST_ID + made.length, person, project, talk, time: end - talk.lines.length * PAUSE })

    for (const [index, talk] of publisherTalks.entries()) {
      add(index ? applicants[index - 1]! : me, this.projects.find(({ id }) => id === talk.about)!, talk, endOf(index))
    }
    for (const [index, talk] of applicantTalks.entries()) {
      const isNew = ({ publisher }: Project) => !made.some(({ project }) => project.publisher === publisher)
      const project = this.projects.find(project => project.title.includes(String(talk.about)) && isNew(project))!
      add(me, project, talk, endOf(index) - 7 * MINUTE)
    }
    return this.made = made
  }
}
