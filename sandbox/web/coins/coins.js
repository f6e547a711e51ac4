import { createApp, onUnmounted, reactive, ref, watch } from '/h5/coins/vue.js'

const TIME_LIMIT = 15_000
const OFFLINE = '网络异常，请稍后重试'
const loginNeeded = new Error('请先登录')
const calm = matchMedia('(prefers-reduced-motion: reduce)')

/** What the app answers; a refusal throws with its words. */
export async function call(cmd, data) {
  const { success, data: answer, error } = await callHandler('BountyHandler', { cmd, data })
  if (!success) throw new Error(error)
  return answer
}

/** Who looks; nothing where no app answers: in a browser, and on a server that the app doesn't know. */
export const inApp = Promise.race([call('getUserInfo'), new Promise(resolve => setTimeout(resolve, 3000))])
let token

/** Asks the service as whoever is logged in in the app. */
export async function ask(path, body) {
  token ??= (await inApp)?.token ?? ''
  const send = async () => {
    const request = { headers: token ? { Authorization: `Bearer ${token}` } : {}, signal: AbortSignal.timeout(TIME_LIMIT) }
    if (body) Object.assign(request, { method: 'POST', body: body instanceof FormData ? body : JSON.stringify(body) })
    try {
      return await (await fetch(path, request)).json()
    } catch {
      throw new Error(OFFLINE)
    }
  }
  let reply = await send()
  if (reply.code === 401 && token) {
    token = (await call('refreshToken').catch(() => undefined))?.token ?? ''
    reply = await send()
  }
  if (reply.code === 401) throw loginNeeded
  if (reply.code !== 200) throw new Error(reply.msg)
  return reply.data
}

/** What somebody holds, as every page shows it. */
export const wallet = reactive({ availableCoin: undefined })
export const countCoins = async () => Object.assign(wallet, await ask('/api/activity/wallet/summary'))

/** Tasks that have been done and whose reward has not come, with its code as soon as there is one. */
const due = {}

/** Exchanges what has been done for coins. When nobody answers, it stays due. */
async function exchange(taskCode) {
  try {
    due[taskCode] ||= (await call('acquireExchangeCode', { taskCode })).exchangeCode
    const { goldCoins } = await call('claimExchangeCode', { exchangeCode: due[taskCode] })
    delete due[taskCode]
    return goldCoins
  } catch (error) {
    if (error.message !== OFFLINE) delete due[taskCode]
    throw error
  }
}

/** Waits while something lies over the page, such as a project that is looked at. */
export const seen = () => new Promise(requestAnimationFrame)

/** What a person starts with a tap: one thing at a time, and a failure is told in words. */
export function useAttempts() {
  const attempts = reactive({
    busy: false,
    trouble: '',
    async attempt(work) {
      if (attempts.busy) return
      attempts.busy = true
      attempts.trouble = ''
      try {
        await work()
      } catch (error) {
        attempts.trouble = error.message
      }
      attempts.busy = false
    },
  })
  return attempts
}

/** A daily task: how often it has been done, and its exchange for coins. `loadOwn` fetches what only its page shows, `prepare` goes before each exchange. */
export function useTask(taskCode, { loadOwn, prepare } = {}) {
  const task = Object.assign(useAttempts(), {
    done: 0,
    times: 0,
    browseSeconds: 0,
    /** The last reward. */
    won: 0,

    async load() {
      const [rows] = await Promise.all([ask('/api/activity/task-center/daily-tasks'), countCoins(), loadOwn?.()])
      const { completedCount = 0, maxCompleteCount = 0, browseSeconds = 0 } = rows.find(row => row.taskCode === taskCode) ?? {}
      Object.assign(task, { done: completedCount, times: maxCompleteCount, browseSeconds })
    },

    earn: () => task.attempt(async () => {
      task.won = 0
      await prepare?.()
      const coins = await exchange(taskCode)
      await seen()
      task.won = coins
      dropCoins()
      await task.load().catch(() => { task.done++ })
    }),

    /** Looking at a project earns another turn. The app calls back only where a reward waits for that. */
    async browse() {
      if (taskCode in due) return task.earn()
      window.onBrowsed = ({ data }) => {
        if (!data.completed) return
        due[taskCode] = ''
        task.earn()
      }
      await call('openProject', { callback: 'onBrowsed' })
    },
  })
  return task
}

/** Coins fall through the page, each on a way of its own. */
function dropCoins(count = 18) {
  if (calm.matches) return
  for (let index = 0; index < count; index++) {
    const coin = new Image()
    coin.src = '/sandbox/tasks/coin.svg'
    coin.className = 'falling'
    document.body.append(coin)
    const [x, from, angle] = [innerWidth * (0.12 + 0.66 * Math.random()), 0.2 + 0.2 * Math.random(), 540 * (Math.random() - 0.5)]
    const at = (height, turn, scale = 1) => `translate(${x}px, ${innerHeight * height}px) rotate(${turn}deg) scale(${scale})`
    coin.animate([{ transform: at(from, 0, 0) }, { transform: at(from, 0), offset: 0.15 }, { transform: at(1.1, angle) }], {
      duration: 900 + 500 * Math.random(), delay: 600 * Math.random(), easing: 'cubic-bezier(.5, 0, .9, .6)', fill: 'backwards',
    }).finished.then(() => coin.remove())
  }
}

/** A figure that counts up to its new value. */
const CountingFigure = {
  props: { value: Number },
  setup(props) {
    const shown = ref(props.value)
    let frame
    watch(() => props.value, (to, from = to) => {
      cancelAnimationFrame(frame)
      const start = performance.now()
      const step = now => {
        const part = calm.matches ? 1 : Math.min(1, (now - start) / 700)
        shown.value = Math.round(from + (to - from) * (1 - (1 - part) ** 3))
        if (part < 1) frame = requestAnimationFrame(step)
      }
      frame = requestAnimationFrame(step)
    })
    onUnmounted(() => cancelAnimationFrame(frame))
    return { shown }
  },
  template: '<span>{{ shown }}</span>',
}

const PurseCount = {
  components: { CountingFigure },
  setup: () => ({ wallet }),
  template: `<span v-if="wallet.availableCoin !== undefined" class="purse" aria-label="我的金币">
    <img src="/sandbox/tasks/coin.svg" alt=""><counting-figure :value="wallet.availableCoin" /></span>`,
}

/** A page with its bar, unless the app has put its own there. Its content waits for what `load` fetches. */
const CoinPage = {
  components: { PurseCount },
  props: { load: Function, purse: Boolean },
  setup({ load }) {
    const state = ref('loading')
    const trouble = ref('')
    const open = async () => {
      state.value = 'loading'
      try {
        await load()
        state.value = 'ready'
      } catch (error) {
        state.value = error !== loginNeeded ? 'failed' : await inApp ? 'guest' : 'outside'
        trouble.value = error.message
      }
    }
    void open()
    document.addEventListener('visibilitychange', () => !document.hidden && state.value === 'ready' && load().catch(() => {}))
    const asked = new URLSearchParams(location.search)
    return { state, trouble, open, call, title: document.title, hasBar: asked.get('showBar') === 'true', isFull: asked.get('isFullscreen') === 'true' }
  },
  template: `<div :class="['page', { full: isFull }]">
    <header v-if="!hasBar || purse">
      <template v-if="!hasBar"><button class="back" aria-label="返回" @click="call('goBack', { inPage: true })"></button><h1>{{ title }}</h1></template>
      <purse-count v-if="purse" />
    </header>
    <slot v-if="state === 'ready'" />
    <p v-else-if="state === 'loading'" class="note waiting">正在加载…</p>
    <div v-else class="note">
      <img src="/sandbox/tasks/coins.svg" alt="">
      <template v-if="state === 'guest'">登录后，金币才知道该给谁<button class="button small" @click="call('triggerLogin')">去登录</button></template>
      <template v-else-if="state === 'outside'">请在阔瑞应用里打开这个页面</template>
      <template v-else>{{ trouble }}<button class="button small" @click="open">重新加载</button></template>
    </div>
  </div>`,
}

/** A task's page: what happens in the scene above, what there is to do on the sheet below. */
const TaskPage = {
  components: { CoinPage },
  props: { task: Object },
  template: `<coin-page class="task" :load="task.load" purse>
    <section class="scene"><slot name="scene" /><p v-if="task.won" class="win" role="status"><b>+{{ task.won }}</b><span>金币到账</span></p></section>
    <section class="sheet"><slot /><p v-if="task.trouble" class="trouble" role="alert">{{ task.trouble }}</p></section>
  </coin-page>`,
}

/** The page's button, which rests while `busy`. */
const MainButton = {
  props: { busy: Boolean, disabled: Boolean },
  template: '<button :class="[\'button\', { busy }]" :disabled="disabled || busy"><slot /></button>',
}

/** Shows the page, whose template stands in `#page`. */
export function showPage(setup) {
  const app = createApp({ setup })
  for (const [name, component] of Object.entries({ CoinPage, TaskPage, MainButton, CountingFigure })) app.component(name, component)
  app.directive('when-seen', { mounted: (element, { value }) => new IntersectionObserver(([{ isIntersecting }]) => isIntersecting && value()).observe(element) })
  app.mount('#page')
}
