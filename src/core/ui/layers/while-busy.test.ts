/*
 * Runs both waits on the one real `stack` with real timers, each pause of 450 ms outlasting the
 * 400 ms in `patience`, and finds the cover by its view, `BusyView`.
 */
import { expect, test } from 'vitest'
import { Completer } from '@/core/completer'
import { stack } from '@/core/stack'
import { pause } from '@/platform/later'
import BusyView from './BusyView.vue'
import { whileBusy, whileWanted } from './while-busy'

test('the cover keeps taps from what stood there, but from no question and no page that has opened since', async () => {
  const blank = { render: () => null }
  const covers = () => stack.layers.map(({ view }) => view === BusyView)
  stack.show('page', blank)
  const work = new Completer<void>()
  const done = whileBusy(work.promise)
  const question = stack.show('dialog', blank)
  await pause(450)
  expect(covers()).toEqual([false, false])
  // The timer has run out under the question without showing a cover; closing the question changes
  // the stack, which starts a full 400 ms anew.
  question.close()
  expect(covers(), 'whoever has answered may have ended it').toEqual([false])
  await pause(450)
  expect(covers()).toEqual([false, true])
  work.complete()
  await done
  expect(covers()).toEqual([false])
})

test('whoever goes back at once meets the wait on the page beneath only if it can\'t be given up, as a change of account', async () => {
  const blank = { render: () => null }
  stack.show('page', blank)
  const goBackIn = async (wait: typeof whileWanted) => {
    const page = stack.show('page', blank)
    void wait(new Promise(() => {}))
    page.close()
    await pause(450)
    return stack.top!.view
  }
  expect(await goBackIn(whileWanted)).toBe(blank)
  // Comes last because its promise never settles, so its cover stays on the shared stack.
  expect(await goBackIn(whileBusy)).toBe(BusyView)
})
