/*
 * Checks how a card from the chat becomes a contact, and what the phone is asked to do with
 * contacts of several kinds.
 */
import { expect, test } from 'vitest'
import { Phone } from '@/testing/phone'
import { contactFromCardMessage } from './contact-entry'
import { openContact } from './use-contact'

const card = (bizTitle: unknown, bizData: unknown = 'me') => ({ type: '2', data: { bizTitle, bizData } })

test.each([
  [card('WeChat'), 'wechat'],
  [card('QQ号'), 'qq'],
  [card('微信二维码'), 'qrcode'],
  [card('我的微信'), '我的微信'],
  [card('手机', ''), undefined],
  [card(null), undefined],
  [{ type: '2', data: 'me' }, undefined],
  [undefined, undefined],
])('the card %j has a contact of the kind %s', (message, kind) => {
  expect(contactFromCardMessage(message)[0]?.contactType).toBe(kind)
})

test('each contact is copied and opened where it belongs, one after the other', async () => {
  const { asked } = new Phone().install()
  // "constructor" is a name that every plain object inherits. As a contact kind it must find no
  // app, so its value is copied and nothing opens.
  const contacts = [['wechat', 'a'], ['qq', '1'], ['phone', '021'], ['constructor', 'x']] as const
  await openContact(contacts.map(([contactType, contactValue]) => ({ contactType, contactValue, remark: '' })))
  expect(asked).toEqual(['copy a', 'open weixin://', 'copy 1', 'open mqq://', 'copy 021', 'open tel:021', 'copy x'])
})
