/*
 * Maps the task centre's requests onto the caller's Player, which holds the state and the rules.
 * Coins are paid in two ways: acquire promises a reward under a code that claim then pays, or an
 * endpoint hands a reward straight to player.earn. The reads answer what the games show of
 * themselves, and guests may ask for them too. The reward page's bounties and a control for moving
 * a player's day along are here as well.
 */
import { serveStatic } from '@hono/node-server/serve-static'
import type { Call, Servers } from '../endpoint'
import { pageOf } from '../page-of'
import { Refusal } from '../refusal'
import { bountiesIn, bountyShown, taskGroups } from './bounties'
import { dailyTasks, featured, home } from './home'
import { rewardItems, type Player } from './player'
import { tasks } from './tasks'

const sent = { clientRequestId: 'text' } as const

/** The games and tasks that earn coins. */
export function activity({ user, web, control, world }: Servers) {
  // The icon addresses built in home.ts end up here: /sandbox/tasks/task-chest.svg is read from
  // src/assets/activity/task-chest.svg.
  web.get('/sandbox/tasks/*', serveStatic({ rewriteRequestPath: path => path.replace('/sandbox/tasks', 'src/assets/activity') }))

  const as = 'user'
  // A guest has no person, so Players.of makes a new Player for each request and keeps nothing of
  // it. The endpoints that change something therefore take `as` alone.
  const guests = { as, guests: true } as const
  const playerIn = ({ world, me }: Call) => world.players.of(me)

  user('GET', '/activity/task-center/home', guests, call => home(playerIn(call), call.origin))
  user('GET', '/activity/task-center/daily-tasks', guests, call => dailyTasks(playerIn(call), call.origin))

  /** What each game shows of itself when it has changed. */
  const progress: Record<string, (player: Player) => unknown> = {
    'sign-in/progress': ({ signIn }) => signIn.shown,
    'save-gold-coins/progress': ({ bank }) => bank.shown,
    'flip-card/progress': ({ cards }) => cards.shown,
    'bubbles-watch-ad': ({ day }) => day.bubbles.shown,
    'water/home': ({ day }) => day.water.shown,
  }
  for (const [path, answer] of Object.entries(progress)) user('GET', `/activity/task-center/${path}`, guests, call => answer(playerIn(call)))

  user('POST', '/activity/task-events/acquire', { as, sealed: true, body: { ...sent, taskCode: 'text', scene: 'text?', extParams: 'object?' } }, call => {
    const { taskCode, scene, extParams } = call.body
    // Only SIGN_IN accepts a date, for making up a day; the player refuses one with another task.
    return playerIn(call).acquire(taskCode, scene, extParams?.date)
  })
  user('POST', '/activity/task-events/claim', { as, sealed: true, body: { ...sent, exchangeCode: 'text', taskCode: 'text?', extParams: 'text?' } }, call => {
    const { exchangeCode, taskCode, extParams } = call.body
    // Both or neither: BROWSE_PROJECT must name its project, and a claim for another task, or
    // without a task code, must not carry the parameters.
    if ((taskCode === 'BROWSE_PROJECT') !== (extParams !== undefined)) throw new Refusal(400, 'body.extParams belongs to BROWSE_PROJECT')
    if (extParams !== undefined) call.world.projects.byId(projectIn(extParams))
    return playerIn(call).claim(exchangeCode, taskCode)
  })
  user('POST', '/activity/task-events/exchange', { as, sealed: true, body: { ...sent, logId: 'int' } }, call => {
    const player = playerIn(call)
    // The id is looked up first, then earn checks and takes the bubble's turn. Ids contain the
    // number of turns done, so the first bubble is 701 and, after one turn, 706; the old id then
    // finds nothing.
    const coins = player.earn('BUBBLES_WATCH_AD', player.day.bubbles.reward(call.body.logId))
    return { taskCode: 'BUBBLES_WATCH_AD', rewardStatus: 'SUCCESS', rewardItems: rewardItems(coins), timestamp: Date.now() }
  })

  user('POST', '/activity/task-center/flip-card', { as, body: { ...sent, position: 'int' } }, call => playerIn(call).cards.flip(call.body.position))
  user('POST', '/activity/task-center/flip-card/exchange', { as, sealed: true, body: sent }, call => {
    const player = playerIn(call)
    // The getter adds up the digits before earn takes the gate, which clears them. Cards turned up
    // as 3, 0 and 2 pay 203.
    return { goldCoins: player.earn('FLIP_CARD', player.cards.reward) }
  })

  user('POST', '/activity/task-center/save-gold-coins', { as, body: {} }, call => {
    const player = playerIn(call)
    const { bank, day } = player
    const goldCoins = player.earn('SAVE_GOLD_COINS', bank.saving(day.turns.SAVE_GOLD_COINS))
    // Read after earn, so that the count includes the coin just saved.
    const { currentCount, totalCount, cycleSort } = bank.shown
    return { currentCount, totalCount, cycleSort, goldCoins }
  })
  // Pays nothing yet: this answers a code for the full bank, and the bank is emptied when the code
  // is claimed.
  user('POST', '/activity/task-center/save-gold-coins/exchange', { as, sealed: true, body: sent }, call => playerIn(call).acquire('SAVE_GOLD_COINS'))

  user('POST', '/activity/task-center/three-profits/complete', { as, body: sent }, call => {
    const player = playerIn(call)
    return { goldCoins: player.earn('THREE_CONSECUTIVE_PROFITS', { coins: tasks.THREE_CONSECUTIVE_PROFITS.coins, gate: player.day.turns.THREE_CONSECUTIVE_PROFITS }) }
  })
  // The first of each pair is the end of the path, the second the member of Water that holds the
  // reward.
  for (const [path, act] of [['drink', 'drink'], ['claim-again', 'again']] as const) {
    user('POST', `/activity/task-center/water/${path}`, { as, body: sent }, call => {
      const player = playerIn(call)
      const { water } = player.day
      return water.after(player.earn('WATER', water[act]))
    })
  }

  user('GET', '/activity/reward/home', { ...guests, query: { disableActivityTask: 'text?' } }, call => {
    const { origin, query } = call
    const player = playerIn(call)
    // Only the exact text "true" leaves out the daily tasks and the cards; spreading false adds
    // nothing.
    return {
      reward: { taskGroups, detailH5Url: `${origin}/h5/bounty?id={taskId}&showBar=true`, myTaskH5Url: `${origin}/h5/my-tasks?showBar=true`, platformName: '阔瑞', h5BaseUrl: `${origin}/h5` },
      ...query.disableActivityTask !== 'true' && { dailyTasks: featured(player, origin), FLIP_CARD: player.cards.shown },
    }
  })
  user('GET', '/activity/reward/tasks', { ...guests, query: { group: 'text', page: 'text', pageSize: 20 } }, ({ origin, query: { group, page, pageSize } }) => {
    // Compared as text before Number is applied, so "01" is refused although it would convert to
    // 1.
    if (!taskGroups.some(({ value }) => String(value) === group)) throw new Refusal(400, `group ${group} is unknown`)
    return { data: pageOf(bountiesIn(Number(group)), Number(page), Number(pageSize)).map(bounty => bountyShown(bounty, origin)) }
  })

  control('coins', 'object', ({ phone, act }) => {                       // act: "ready", "newDay" or "fillBank"
    const player = world.players.of(world.personWith(phone))
    const acts = { ready: () => player.endRests(), newDay: () => player.startDay(), fillBank: () => player.bank.fill() }
    // Own keys only, since a name such as "toString" would otherwise be found on the prototype and
    // called.
    if (!Object.hasOwn(acts, act)) throw new Refusal(400, '没有这个操作')
    acts[act as keyof typeof acts]()
  })
}

/** These parameters are a text with an object in it. */
function projectIn(extParams: string) {
  // The property is read inside the try as well, because the text "null" parses but has no
  // properties to read; it gets the same refusal.
  try {
    return JSON.parse(extParams).projectId
  } catch {
    throw new Refusal(400, 'body.extParams must be JSON')
  }
}
