import { deliver, messageAbout } from '../conversations/cards'
import type { Servers } from '../endpoint'
import type { World } from '../world'

const PAUSE = 5 * 60_000
const PLATFORM = { userId: 'administrator', pushType: 1, nickname: '平台优选', avatar: '', verified: true }

/** Projects that the service recommends by itself. */
export function recommendations({ user, control, world }: Servers) {
  /** By device: what has come while nobody was signed in there. */
  const forGuests = new Map<string, unknown[]>()

  user('POST', '/app/push/get', { as: 'user', guests: true, body: { deviceId: 'text' } }, ({ world, me, body: { deviceId } }) => {
    const card = world.pushCard()
    if (!card) return null
    if (me) deliver(world.im, me.id, card)
    else forGuests.set(deviceId, [...forGuests.get(deviceId) ?? [], card])
    return card
  })
  user('POST', '/app/push/replay', { as: 'user', body: { deviceId: 'text' } }, ({ world, me, body: { deviceId } }) => {
    for (const card of forGuests.get(deviceId) ?? []) deliver(world.im, me.id, card)
    forGuests.delete(deviceId)
  })
  control('recommend', 'bool', () => recommendNow(world))
}

/** Phones that ask get a project every few minutes. */
export function recommendProjects(world: World) {
  Object.assign(world.config, { pushSwitch: 1, startPushFrequency: 30, pushFrequency: 10 })
  let last = 0
  world.pushCard = () => {
    if (Date.now() < last + PAUSE) return null
    last = Date.now()
    return recommendation(world)
  }
}

/** The next phone that asks gets a project at once. */
function recommendNow(world: World) {
  const { pushCard } = world
  world.pushCard = () => {
    world.pushCard = pushCard
    return recommendation(world)
  }
}

/** By the platform or by its publisher. */
function recommendation({ projects, verifiedFaces }: World) {
  const ordinary = projects.listed.filter(({ trial, gone }) => !trial && !gone)
  const project = ordinary[Math.floor(Math.random() * ordinary.length)]!
  const { publisher } = project
  const { nickname, avatar } = publisher
  return {
    ...Math.random() < .5 ? PLATFORM : { userId: publisher.id, pushType: 2, nickname, avatar, verified: verifiedFaces.has(publisher.id) },
    pushUserId: String(publisher.id),
    message: messageAbout(project),
  }
}
