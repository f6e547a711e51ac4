import { switchToMerchant } from '@/services/account/identity-switch'
import { startApp } from './start-app'

/** The same on the merchant side, for 阿泽, who has projects. */
export async function startMerchant({ verified = true } = {}) {
  const app = await startApp()
  const person = app.world.people[1]!
  if (verified) app.world.verifiedFaces.add(person.id)
  await app.signIn(person)
  await switchToMerchant()
  /** What the analytics have heard of the merchant, and where it was. */
  const events = () => app.phone.events.filter(({ name }) => name.startsWith('merchant_')).map(({ name, parameters }) => [name, parameters?.mch_source])
  return { ...app, person, events }
}
