/*
 * Takes the settings through a write before the store is open, then writes, reads and a removal
 * after it, and compares the answers with what the installed `Phone` has stored.
 */
import { expect, test } from 'vitest'
import { Phone } from '@/testing/phone'
import { StorageUtil } from './storage-util'

test('settings are read at once, under the app\'s own prefix, and only as what they are', async () => {
  const { stored } = new Phone().install()
  StorageUtil.setPrefix('app')
  expect(await StorageUtil.setString('key', 'too early')).toBe(false)
  expect([StorageUtil.getString('key'), stored.size]).toEqual([null, 0])

  await StorageUtil.init()
  const written = StorageUtil.setString('key', '')
  // Read before the write is awaited: the new value has to be there at once.
  expect(StorageUtil.getString('key')).toBe('')
  expect(await written).toBe(true)
  expect([...stored]).toEqual([['app_key', '']])
  expect([StorageUtil.getBool('key'), StorageUtil.getInt('key')]).toEqual([null, null])
  await StorageUtil.setInt('count', 0)
  await StorageUtil.setBool('flag', false)
  // Zero and false are stored values, not missing ones.
  expect([StorageUtil.getInt('count'), StorageUtil.getBool('flag'), StorageUtil.getBool('absent')]).toEqual([0, false, null])
  const removed = StorageUtil.remove('key')
  expect(StorageUtil.getString('key')).toBeNull()
  expect(await removed).toBe(true)
})
