import type { ImMessage } from '../../src/platform/sdks/im'
import type { ImCloud } from '../im/im-cloud'
import type { Person } from '../people/people'
import { openContacts } from '../projects/project'
import type { Projects } from '../projects/projects'
import { Refusal } from '../refusal'
import { attached, type Subject } from './subject'

const isContact = ({ custom = '' }: ImMessage) => /^\{"type":"(2|CONTACT_CARD)"/.test(custom)

/** Where people talk, and what about. */
interface Surroundings {
  readonly im: ImCloud
  readonly projects: Projects
  readonly config: Record<string, unknown>
}

/** Two people who talk come to each other's contact: the publisher shows theirs, and sees the user's once the user agrees. */
export class Contacts {
  /** Hears of a publisher who has asked for the user's. */
  onAsked?: (publisher: Person, person: Person, subject?: Subject) => void
  private readonly asked = new Map<string, Subject | undefined>()
  private readonly agreed = new Set<string>()

  constructor(private readonly world: Surroundings) {}

  hasAgreed(person: Person, publisher: string) {
    return this.agreed.has(`${person.id} ${publisher}`)
  }

  /** Answers why nothing is sent, if that is so. Whoever has refused can be asked again, once something else has been said. */
  exchange(publisher: Person, person: Person, subject?: Subject): string | undefined {
    const { im, config, projects } = this.world
    const [from, to] = [`mch_${publisher.id}`, `app_${person.id}`]
    const key = `${person.id} ${from}`
    const mustAgree = Number(config.imContactConsentSwitch) === 1 && !this.agreed.has(key)
    if (im.account(from).history(to, 1).some(isContact)) return '刚刚已经请求过了'

    const project = projects.find(subject?.projectId ?? '')
    const { contactType, contactValue, remark } = project && openContacts(project)[0] || {
      contactType: 'wechat', contactValue: `kuorui_${publisher.id}`, remark: '加我微信，细节慢慢聊',
    }
    const data = { bizTitle: contactType, msgTitle: remark, bizData: contactValue }
    const { code, desc } = im.send(from, to, { custom: { type: '2', data } }, attached(subject))
    if (code) return desc.replace(/^\d+\|/, '')
    this.asked.set(key, subject)
    if (!mustAgree) this.show(person, from)
    this.onAsked?.(publisher, person, subject)
    return undefined
  }

  /** For the publisher's app, which says what is in the way. */
  ask(publisher: Person, person: Person, subject?: Subject) {
    const refusal = this.exchange(publisher, person, subject)
    if (refusal) throw new Refusal(403, refusal)
  }

  agree(person: Person, publisher: string) {
    this.agreed.add(`${person.id} ${publisher}`)
    this.show(person, publisher)
  }

  /** The publisher alone sees the user's contact, once for each time that they ask. */
  private show(person: Person, publisher: string) {
    const key = `${person.id} ${publisher}`
    if (!this.asked.has(key)) return
    const data = { msgTitle: `${this.world.im.profile(`app_${person.id}`).nickName}的联系方式`, phone: person.phone, qrCodes: `/sandbox/qrcode/kuorui_${person.id}.png` }
    this.world.im.send(`app_${person.id}`, publisher, { custom: { type: 'CONTACT_CARD', data } }, attached(this.asked.get(key)), { onlyForReceiver: true })
    this.asked.delete(key)
  }
}
