declare global {
  interface Window {
    bench: {
      /** When the element was there and no long task began for two seconds. */
      usable(selector: string): Promise<number>
      /** How long tasks have kept the page from answering so far, each beyond the 50 ms that nobody feels. */
      blocked(): number
      /** From the next event of that type until the frame that shows the element. */
      painted(selector: string, event: string): Promise<number>
      back(route: string): Promise<number>
      /** The share of frames, in percent, that were late while `scrolling` held. */
      lateFrames(scrolling: () => boolean): Promise<number>
    }
  }
}

/** Runs in the page, before its own scripts. */
export function probe() {
  const QUIET = 2000
  const UNFELT = 50
  const ON_TIME = 17.5
  const tasks: { start: number, end: number }[] = []
  new PerformanceObserver(list => {
    for (const { startTime, duration } of list.getEntries()) tasks.push({ start: startTime, end: startTime + duration })
  }).observe({ type: 'longtask', buffered: true })

  const frame = () => new Promise<number>(resolve => requestAnimationFrame(resolve))
  const afterPaint = () => new Promise(resolve => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = resolve
    port2.postMessage(0)
  })
  const until = async (holds: () => boolean) => {
    while (!holds()) await frame()
    await afterPaint()
    return performance.now()
  }
  const shown = (selector: string) => () => Boolean(document.querySelector<HTMLElement>(selector)?.offsetHeight)

  window.bench = {
    async usable(selector) {
      let since = await until(shown(selector))
      while (performance.now() < since + QUIET) {
        await new Promise(resolve => setTimeout(resolve, 100))
        for (const { start, end } of tasks) if (end > since && start < since + QUIET) since = end
      }
      return since
    },
    blocked: () => tasks.reduce((sum, { start, end }) => sum + end - start - UNFELT, 0),
    async painted(selector, event) {
      const from = await new Promise<number>(resolve => addEventListener(event, ({ timeStamp }) => resolve(timeStamp), { capture: true, once: true }))
      return await until(shown(selector)) - from
    },
    async lateFrames(scrolling) {
      let [frames, late] = [0, 0]
      let last = await frame()
      while (scrolling()) {
        const now = await frame()
        frames++
        if (now - last > ON_TIME) late++
        last = now
      }
      return 100 * late / frames
    },
    async back(route) {
      const from = performance.now()
      history.back()
      return await until(() => !document.querySelector<HTMLElement>(`[data-route="${route}"]`)!.inert) - from
    },
  }
}
