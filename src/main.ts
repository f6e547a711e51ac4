import { createApp } from 'vue'
import App from './App.vue'
import { AppRoutes } from './app/routes'
import { startServices } from './app/start-services'
import { HistoryMirror } from './core/history-mirror'
import { stack } from './core/stack'
import { lazily, loadWhenIdle } from './core/utils/lazily'
import { observePageViews } from './features/analytics/observe-page-views'

await startServices()

stack.useRoutes(AppRoutes, '/unmatched')
new HistoryMirror(stack)
observePageViews(stack)
stack.open('/splash')
createApp(App).mount('#app')
lazily(() => import('./platform/media'))                // pictures can be picked without a network
void loadWhenIdle()
