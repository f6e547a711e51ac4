/*
 * Plays a newcomer's way through the app in WebKit, and then a page whose code can't be fetched at
 * first. Each test serves the app itself, and the first keeps hold of the server's world, so it
 * can send messages as a publisher while the browser looks on. Its steps build on each other: the
 * chat lies over the pages that led to it, and these come back one by one near the end.
 */
import type { IncomingMessage } from 'node:http'
import { expect, onTestFinished, test } from 'vitest'
import { playPublishers } from '../sandbox/conversations/publishers'
import { serveApp } from '../sandbox/serve'
import { PASSWORD, PHONE } from './people'
import { hasWebKit, openInWebKit } from './webkit'

test('on an iPhone a newcomer logs in, applies, gets an answer in the chat, reads on while others come, and finds more projects than the first ten', async ({ skip }) => {
  if (!await hasWebKit()) {
    console.warn('WebKit can\'t be had here, so nobody knows whether the app works on iPhones.')
    skip()
  }
  const { url, world, close } = await serveApp(0)
  onTestFinished(close)
  Object.assign(world.config, { homeRecPopupSize: 0 })
  playPublishers(world)
  await fetch(`${url}/sandbox/control`, { method: 'POST', body: JSON.stringify({ sim: '' }), headers: { 'Content-Type': 'application/json' } })
  const { see, tap, type, run, back } = await openInWebKit(url)

  await tap('同意并继续')
  await tap('马上登录')
  await tap('密码登录')
  await type('请输入手机号', PHONE)
  await type('请输入密码', PASSWORD)
  await tap('确认')
  await tap('同意')

  await tap('假期预约确认专员')
  await tap('立即报名')
  await see('报名成功')
  await type('消息', '好的')
  await tap('发送')
  await see('好的，那到时候见！')

  const user = `app_${world.people[0]!.id}`
  // The publisher is found by the answer, as the last message of a chat, so the answer must have
  // been seen before.
  const { userID: publisher } = world.im.account(user).page('0', 100).list.find(({ lastMessage }) => lastMessage?.text === '好的，那到时候见！')!
  const say = async (text: string) => {
    world.im.send(publisher, user, text)
    await see(text)
  }
  await see('添加时请注明报名的项目')                  // their contact comes by itself, and would move what follows
  for (let i = 1; i <= 15; i++) await say(`第${i}句`)
  const placeOfRead = () => run(`return [...document.querySelectorAll('.list .text')].find(text => text.textContent === '第8句').getBoundingClientRect().y`)
  // Slides still running would shift what is measured, so they are cancelled. The scroll is
  // negative because this list counts from 0 at its newest end upwards.
  await run(`
    const list = document.querySelector('.layer:last-child .list')
    return new Promise(resolve => requestAnimationFrame(() => {                  // once the last one is in sight
      for (const slide of list.getAnimations({ subtree: true })) slide.cancel()
      list.onscroll = () => list.addEventListener('scrollend', () => resolve())            // that of an earlier scroll can come before
      list.scrollTop = -300
    }))`)
  const before = await placeOfRead()
  await say('还有一句')
  expect(await placeOfRead(), 'who reads further up is left alone').toBe(before)
  for (const under of ['放弃机会', '项目描述', '请搜索你想要做的项目']) {
    await back()
    await see(under)
  }

  await tap('发现')
  // Scrolls anew at each poll, since the end moves down as entries are added. 1e6 is cut to the
  // height there is.
  const projectsAtItsEnd = () => run(`
    document.querySelector('.discover').scrollTo(0, 1e6)
    return document.querySelectorAll('.discover .entry').length`)
  await expect.poll(projectsAtItsEnd).toBeGreaterThan(10)
}, 300_000)

test('on an iPhone a page opens whose code was lost for a moment', async ({ skip }) => {
  if (!await hasWebKit()) skip()
  const { url, server, close } = await serveApp(0)
  onTestFinished(close)
  let isLost = true
  // Put before the server's own listeners, so the connection is gone before an answer begins.
  server.prependListener('request', ({ url, socket }: IncomingMessage) => { if (isLost && url!.startsWith('/assets/project-')) socket.destroy() })
  const { see, tap } = await openInWebKit(url)
  await tap('同意并继续')
  await tap('我的')
  await see('重新加载')
  isLost = false
  // A failed look becomes a text instead of an error, so the poll taps once more.
  await expect.poll(async () => {
    await tap('重新加载')
    return see('前去登录').then(() => 'opened', String)
  }).toBe('opened')
}, 120_000)
