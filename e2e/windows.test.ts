import { expect, test } from 'vitest'
import { openWithModules } from './app'
import { builtPlaces } from './build-with-modules'

test('of two windows that begin the same at once, one finds that the other has begun', async () => {
  const { page, url } = await openWithModules()
  const second = await page.context().newPage()
  await second.goto(url)
  const windows = [page, second]
  for (const window of windows) await window.evaluate(builtPlaces(`import('/src/platform/files/store.ts').then(module => void Object.assign(window, module))`))

  /** In a window, at the same moment in both. */
  const begin = async (key: string) => {
    const { browserStore: store } = window as any
    await new Promise(resolve => setTimeout(resolve, 200 - Date.now() % 200))
    return store.alone(key, async () => await store.latest(key) ? 'late' : (await store.write(key, 'begun', false), 'first'))
  }
  for (let round = 0; round < 20; round++) {
    expect((await Promise.all(windows.map(window => window.evaluate(begin, `round ${round}`)))).sort()).toEqual(['first', 'late'])
  }
})
