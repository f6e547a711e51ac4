import { pastRewards } from '../activity/past'
import type { Person } from '../people/people'
import type { Projects } from '../projects/projects'
import { payFor, reward } from './billing'
import type { Account, Movement } from './ledger'

const SECOND = 1000

/** What merchants buy as soon as an application needs it, by its project's `deductionType`. */
const orders: Record<number, Pick<Movement, 'what' | 'changes'>[]> = {
  2: [{ what: 'purchase', changes: { project_top_card: 1 } }],
  3: [{ what: 'recharge', changes: { balance: 10_000 } }, { what: 'gift', changes: { gift: 1000 } }],
  4: [{ what: 'purchase', changes: { applies: 20 } }],
}

/** What had happened to everybody's accounts when the sandbox started: it follows from the earlier applications, and from what the regular of the task centre has done there. */
export const past = (world: { readonly projects: Projects }, regular: Person) => ({
  user(account: Account, person: Person) {
    const sent = world.projects.earlier.all.filter(made => made.person === person)
    for (const earned of inOrder([...sent, ...person === regular ? pastRewards() : []])) {
      if ('project' in earned) reward(earned, account, earned.time)
      else account.move(earned)
    }
  },

  merchant(account: Account, { id }: Person) {
    const { projects } = world
    let lastOrder = 0
    const billed = projects.of(id).filter(({ deductionType }) => deductionType > 1)
    for (const application of inOrder(billed.flatMap(project => projects.earlier.to(project)))) {
      const { time, project: { deductionType } } = application
      const isCovered = deductionType === 2 ? account.holds('project_top_card') > 0 : payFor(application, account, time)
      if (isCovered) continue
      const belongsTo = `order ${id}-${++lastOrder}`
      for (const order of orders[deductionType]!) account.move({ ...order, belongsTo, time: time - SECOND })
      payFor(application, account, time)
    }
  },
})

const inOrder = <T extends { time: number }>(events: T[]) => events.sort((a, b) => a.time - b.time)
