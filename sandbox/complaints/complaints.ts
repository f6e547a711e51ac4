import type { Person } from '../people/people'
import type { Project } from '../projects/project'
import { Refusal } from '../refusal'

/** How a complaint stands, by the codes that both sides of the app know. */
export const Status = { waiting: 0, answered: 1, atPlatform: 2, finished: 3 } as const
export type Status = typeof Status[keyof typeof Status]

/** Who takes part in a complaint, likewise. */
export const Writer = { merchant: 1, platform: 2, user: 3 } as const
export type Writer = typeof Writer[keyof typeof Writer]

interface Statement {
  writer: Writer
  text: string
  images: readonly string[]
  time: number
}

export interface Complaint {
  id: number
  person: Person
  project: Project
  text: string
  images: readonly string[]
  time: number
  status: Status
  replies: Statement[]
}

const LONGEST = 1000

/** What users hold against projects. Whoever has published the project answers for it. */
export class Complaints {
  private made?: Complaint[]
  /** Hears of each complaint that waits for its merchant. */
  onWaiting?: (complaint: Complaint) => void

  /** `past` has those from before the sandbox started, the newest first. */
  constructor(private readonly past: () => Complaint[]) {}

  /** The newest first. */
  get all() {
    return this.made ??= this.past()
  }

  /** Somebody's own business, as a user or as a merchant. */
  byId(id: number | string, isOwn: (complaint: Complaint) => boolean = () => true) {
    const complaint = this.all.find(complaint => String(complaint.id) === String(id))
    if (!complaint || !isOwn(complaint)) throw new Refusal(404, '投诉不存在')
    return complaint
  }

  file(person: Person, project: Project, text: string, images: readonly string[]) {
    if (project.publisher === person) throw new Refusal(400, '不能投诉自己发布的项目')
    const complaint: Complaint = {
      id: this.all[0]!.id + 1, person, project, text, images, time: Date.now(), status: Status.waiting, replies: [],
    }
    this.all.unshift(complaint)
    this.onWaiting?.(complaint)
  }

  /** Once the platform has stepped in, it alone decides how the complaint stands. */
  reply(complaint: Complaint, writer: Writer, text: string, images: readonly string[] = []) {
    if (complaint.status === Status.finished) throw new Refusal(400, '投诉已处理完成')
    if (!text || text.length > LONGEST) throw new Refusal(400, `回复须为1到${LONGEST}字`)
    complaint.replies.push({ writer, text, images, time: Date.now() })
    if (writer === Writer.platform || complaint.status === Status.atPlatform) return
    complaint.status = writer === Writer.merchant ? Status.answered : Status.waiting
    if (complaint.status === Status.waiting) this.onWaiting?.(complaint)
  }
}
