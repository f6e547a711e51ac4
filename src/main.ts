import './core/ui/theme.css'
import { createApp } from 'vue'
import App from './App.vue'
import { AppRoutes } from './app/routes'
import { startServices } from './app/start-services'
import { HistoryMirror } from './core/history-mirror'
import { stack } from './core/stack'
import { preloadPages } from './core/ui/lazy-page'

await startServices()

stack.useRoutes(AppRoutes, '/unmatched')
new HistoryMirror(stack)
stack.open('/splash')
createApp(App).mount('#app')
void preloadPages()
