import type { ImPhone } from './im-phone'

/** What this phone has noted on messages, by their ids. */
type Notes = Map<string, string>

/** So many are kept; the oldest go first. */
const KEPT = 2000

/** The notes of each account that has used this phone. */
export class ImNotes {
  private readonly accounts = new Map<string, Notes>()

  constructor(private readonly store: ImPhone['store']) {}

  of(userID: string): Notes {
    const notes = this.accounts.get(userID) ?? parsed(this.store.read(keyOf(userID)))
    this.accounts.set(userID, notes)
    return notes
  }

  /** Another window may have noted something meanwhile, and that stays. */
  async write(userID: string, msgID: string, text: string) {
    const notes = this.of(userID).set(msgID, text)
    const stored = parsed(await this.store.latest(keyOf(userID)))
    const all = [...new Map([...stored, ...notes])]
    await this.store.write(keyOf(userID), JSON.stringify(all.slice(-KEPT)), false)
  }

  async remove(userID: string) {
    this.accounts.delete(userID)
    await this.store.remove(keyOf(userID))
  }
}

const keyOf = (userID: string) => `im_notes_${userID}`

function parsed(text: unknown): Notes {
  try {
    return new Map(JSON.parse(String(text ?? '[]')) as [string, string][])
  } catch {
    return new Map()
  }
}
