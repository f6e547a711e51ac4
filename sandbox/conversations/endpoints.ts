/*
 * Answers what both apps ask around a chat: users read and give their consent to share a contact,
 * merchants get their chat signature and ask for a user's contact. Chat accounts are the person's
 * id behind `app_` or `mch_`. Consent and requests both end in `world.contacts`, which keeps the
 * state and sends the messages.
 */
import type { Servers } from '../endpoint'
import { Refusal } from '../refusal'

/** What people may send each other, and how they come to each other's contact. */
export function conversations({ user, merchant }: Servers) {
  user('GET', '/app/im/video/status', { as: 'user' }, () => true)
  const consent = '/app/im/contact-consent/status'
  user('GET', consent, { as: 'user', query: { imUserId: 'text' } }, ({ world, me, query }) => ({
    status: Number(world.contacts.hasAgreed(me, query.imUserId!)),
  }))
  user('POST', consent, { as: 'user', body: { imUserId: 'text', status: 'int' } }, ({ world, me, body: { imUserId, status } }) => {
    // Consent can't be taken back, as `Contacts` only ever adds to what was agreed.
    if (status !== 1) throw new Refusal(400, 'body.status must be 1')
    // If this publisher's request is still open, the user's contact goes out at once.
    world.contacts.agree(me, imUserId)
  })

  const as = 'merchant'
  merchant('GET', '/merchant/im/user-sig', { as }, ({ world, me }) => {
    const imUserId = `mch_${me.id}`
    return { imUserId, userSig: world.im.signature(imUserId) }
  })
  merchant('GET', '/merchant/im/video-enabled', { as }, () => true)
  merchant('GET', '/merchant/im/config-im', { as, query: { appUserId: 'text' } }, () => ({
    xiaomiConfig: JSON.stringify({ xiaomiTemplateParam: JSON.stringify({ title: '&title&', content: '&content&' }) }),
  }))
  merchant('GET', '/merchant/customer/unlock-contact/:id', { as, query: { appImUserId: 'text' } }, ({ world, me, param, query }) => {
    const person = world.people.find(({ id }) => String(id) === param('id'))
    const account = `app_${person?.id}`
    const haveTalked = world.im.account(`mch_${me.id}`).history(account, 1).length
    // For id 12 the query must say `app_12`, and at least one message must exist between the two.
    if (!person || !haveTalked || query.appImUserId !== account) throw new Refusal(403, '暂时无法获取对方的联系方式')
    world.contacts.ask(me, person)
  })
}
