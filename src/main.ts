import './platform/older-browsers'
import './platform/fetch-lost-scripts'
import { createApp } from 'vue'
import { firstScreen } from '@/app/start/first-screen'
import { startServices } from '@/app/start/start-services'
import { observePageViews } from '@/services/analytics/observe-page-views'
import App from './App.vue'
import { AppRoutes } from './app/routes'
import { HistoryMirror } from './core/history-mirror'
import { stack } from './core/stack'
import { hearAfterClockChange } from './core/utils/hear-after-clock-change'
import { lazily, loadWhenIdle } from './core/utils/lazily'

const PATIENCE = 2000

// A face verification can end on the app's address, in the frame that it was shown in: there the app is only looked at. A browser that is too old has no place for it.
if (self === top && document.querySelector('#app')) void start()

async function start() {
  hearAfterClockChange()
  const stop = sayWhenSlow()
  await startServices()
  stop()

  stack.useRoutes(AppRoutes, '/unmatched')
  new HistoryMirror(stack)
  observePageViews(stack)
  stack.open('/splash')
  createApp(App).mount('#app')
  lazily(() => import('@/platform/files/media'), true)          // a browser lets nobody pick pictures when the tap was long ago
  void firstScreen().then(loadWhenIdle)
}

/** What the phone keeps can take a while to open. The first page takes this place, and goes on saying so. */
function sayWhenSlow() {
  const timer = setTimeout(() => {
    document.querySelector('#app')!.innerHTML = '<footer class="opening" role="status">加载中...</footer>'
  }, PATIENCE)
  return () => clearTimeout(timer)
}
