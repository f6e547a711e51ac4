/*
 * Ends the app while a picture is still uploading, by a reload and by logging out, and checks what
 * becomes of it. `sendPicture` holds the upload up and leaves one message and one file stored on
 * the phone; `kept` counts these, and `arrived` reads the merchant's side. After a reload both
 * counts must fall to zero because the picture was sent, after the logout because it was cleared
 * away.
 */
import { expect, test } from 'vitest'
import { ElemType } from '../src/platform/sdks/im'
import { openApp } from './app'
import { logout } from './people'

test('what is on its way when the app ends arrives after its next start; 退出登录 leaves nothing of it on the phone', async () => {
  const { page, top, tap, see, settled, field, control, world: { im, people: [me, other] } } = await openApp({ loggedIn: true })
  // A picture has no text, so its element type stands in the list instead.
  const arrived = () => im.account(`mch_${other!.id}`).history(`app_${me!.id}`, 2).map(({ elemType, text }) => text ?? elemType)
  const openChat = async () => {
    await tap(/^聊天/)
    await tap(other!.nickname)
    await field('输入消息...').waitFor()
  }
  const sendPicture = async () => {
    // The minute's delay keeps the upload unfinished until the reload or logout. It must be set
    // before the file is chosen.
    await control({ obstacle: { path: '/sandbox/im/files', ms: 60_000 } })
    await top.getByRole('button', { name: '更多', exact: true }).tap()
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap('相册')])
    const uploading = page.waitForRequest('**/im/files')
    await chooser.setFiles('public/icon-192.png')
    await uploading                                                // or the next start's would meet the obstacle
    await expect.poll(kept).toEqual([1, 1])
  }
  /** Messages and drafts, and the files in the safe. */
  const kept = () => page.evaluate(() => new Promise<number[]>(resolve => {
    const open = indexedDB.open('safe', 1)
    // Runs if the database doesn't exist yet; without the store, opening the transaction below
    // would throw.
    open.onupgradeneeded = () => open.result.createObjectStore('safe')
    open.onsuccess = () => {
      const count = open.result.transaction('safe').objectStore('safe').count()
      count.onsuccess = () => {
        // An open connection would block a later upgrade or deletion of the database.
        open.result.close()
        resolve([Object.keys(localStorage).filter(key => key.includes('_own_')).length, count.result])
      }
    }
  }))

  await openChat()
  await sendPicture()
  await page.reload()
  await expect.poll(arrived, { timeout: 20_000 }).toContain(ElemType.image)
  await expect.poll(kept).toEqual([0, 0])

  await openChat()
  await page.getByRole('button', { name: '查看图片' }).waitFor()
  await sendPicture()
  await field('输入消息...').fill('写到一半')
  await page.goBack()
  // Two entries in localStorage, the unsent picture and the draft, but one file, as the draft has
  // none.
  await expect.poll(kept).toEqual([2, 1])
  await tap('我的')
  await logout({ see, tap, settled })
  await expect.poll(kept).toEqual([0, 0])
})
