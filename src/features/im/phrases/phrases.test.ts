import { afterAll, afterEach, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { AddPhraseController } from './add-phrase-controller'
import { PhrasesController } from './phrases-controller'
import { QuickPhrase } from './quick-phrase'

afterEach(() => { currentToast.value = undefined })
afterAll(stopServers)

async function openPhrases(side: 'user' | 'merchant' = 'user') {
  const app = await startApp()
  await app.signIn()
  if (side === 'merchant') {
    await app.storage.setString('xj_current_identity', side)
    await app.storage.setString('xj_merchant_access_token', app.world.signIn(app.person, side).accessToken)
  }
  stack.replaceAll('/main')
  const page = stack.open(`/${side === 'user' ? 'mine' : 'merchant'}/phrases`)
  const c = locator.use(PhrasesController, page)
  await expect.poll(() => c.isLoading).toBe(false)
  const own = () => c.phrases.filter(({ isSystem }) => !isSystem).map(({ content }) => content)
  return { ...app, c, own }
}

function openDialog(c: PhrasesController) {
  const layer = c.openAddDialog()
  const dialog = locator.use(AddPhraseController, layer)
  return { layer, dialog, submit: () => dialog.submit(c.addPhrase) }
}

test('numbers are read as text, and a phrase without an owner is the system’s', () => {
  expect(QuickPhrase.fromMap({ id: 12, userId: 0 })).toEqual({ id: '12', content: '', isImage: false, isSystem: true })
  expect(QuickPhrase.fromMap({ id: '7', userId: 10001, content: 'a.png', contentType: 'image' }))
    .toEqual({ id: '7', content: 'a.png', isImage: true, isSystem: false })
})

test.each([
  ['请输入内容', 'user', '   ', []],
  ['添加成功', 'user', `  ${'好'.repeat(100)}\n`, ['好'.repeat(100)]],
  ['请精简您的常用语(100字以内)', 'merchant', '好'.repeat(101), []],
  ['添加成功', 'merchant', ' 在吗 ', ['在吗']],
] as const)('what is typed is looked at first: %s, %s', async (toast, side, text, added) => {
  const { c, own } = await openPhrases(side)
  const { dialog, layer, submit } = openDialog(c)
  dialog.text = text
  await submit()
  expect([currentToast.value?.text, stack.top === layer]).toEqual([toast, !added.length])
  await expect.poll(own).toEqual(added)
})

test('a picture is uploaded first; one that fails, or whose dialog is left, adds nothing', async () => {
  const { c, own, phone } = await openPhrases()
  const { dialog, layer, submit } = openDialog(c)
  dialog.text = '在吗'
  dialog.chooseMode(false)
  expect(dialog.text).toBe('在吗')
  dialog.chooseMode(true)
  expect(dialog.text).toBe('')
  await submit()
  expect(currentToast.value?.text).toBe('请选择图片')

  phone.picked = new Blob(['GIF89a....'])
  await dialog.pickImage()
  phone.picked = undefined
  await dialog.pickImage()
  await obstruct('/file/upload')
  await submit()
  expect([currentToast.value?.text, dialog.picked?.name, dialog.busy, stack.top]).toEqual(['图片上传失败', 'picked', false, layer])

  await submit()
  await expect.poll(own).toEqual([expect.stringMatching(/^http.*\/upload\/1$/)])

  const second = openDialog(c)
  Object.assign(second.dialog, { isImageMode: true, picked: dialog.picked })
  await obstruct('/file/upload', { ms: 100 })
  const uploaded = second.submit()
  second.layer.close()
  await uploaded
  await c.loadPhrases()
  expect(own()).toHaveLength(1)
})

test('a phrase that the back end may not have taken stays in its dialog for another try, and shows if it has', async () => {
  const { c, own } = await openPhrases()
  const { dialog, layer, submit } = openDialog(c)
  dialog.text = '周末都可以'
  await obstruct('/im/phrase', { lost: true })
  await submit()
  expect([currentToast.value?.text, dialog.text, stack.top]).toEqual(['没有收到答复，可能已经生效', '周末都可以', layer])
  await expect.poll(own).toEqual(['周末都可以'])
  await c.deletePhrase(c.phrases.find(({ isSystem }) => !isSystem)!.id)
  await Promise.all([submit(), submit()])
  expect(stack.top).not.toBe(layer)
  await expect.poll(own).toEqual(['周末都可以'])
})

test('a phrase goes once that is confirmed, and comes back when the back end refuses', async () => {
  const { c, own, world } = await openPhrases()
  await c.addPhrase('甲', 'text')
  await c.addPhrase('乙', 'text')
  await expect.poll(own).toEqual(['甲', '乙'])
  const { id } = c.phrases.find(({ content }) => content === '甲')!
  const swipe = (confirmed: boolean) => {
    const done = c.confirmDelete(id)
    stack.top!.close(confirmed)
    return done
  }
  await swipe(false)
  expect([own(), c.swipedId, world.log.some(line => line.startsWith('DELETE'))]).toEqual([['甲', '乙'], undefined, false])

  await obstruct(`/phrase/${id}`, { status: 500, ms: 150 })
  const done = swipe(true)
  await expect.poll(own, { interval: 5 }).toEqual(['乙'])
  await c.loadPhrases()
  expect(own(), 'a refresh meanwhile').toEqual(['乙'])
  await done
  expect([own(), currentToast.value?.text]).toEqual([['甲', '乙'], '删除失败'])

  await obstruct('/im/phrases')
  await swipe(true)
  expect(own(), 'deleted, though the list could not be read anew').toEqual(['乙'])
})
