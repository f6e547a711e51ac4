import { createApp, type Component } from 'vue'
import './above-app.css'
import { browserAppHost } from './phone/app-host'

export interface Shown<R> {
  /** What the view has answered; nothing when it was left or closed. */
  answer: Promise<R | undefined>
  close(): void
}

/** Shows a view above the whole app, as the system and other apps do. It emits `answer`; the back key leaves it. */
export function showAbove<R>(view: Component, props: Record<string, unknown>): Shown<R> {
  const dialog = document.createElement('dialog')
  dialog.className = 'above-app'
  let answered: R | undefined
  const app = createApp(view, {
    ...props,
    onAnswer(value?: R) {
      answered = value
      dialog.close()
    },
  })
  const left = browserAppHost.above.add(() => dialog.close())
  const answer = new Promise<R | undefined>(resolve => {
    dialog.onclose = () => {
      left()
      app.unmount()
      dialog.remove()
      resolve(answered)
    }
  })
  document.body.append(dialog)
  dialog.showModal()                   // first, so that the view finds its size and no button takes the focus
  app.mount(dialog)
  return { answer, close: () => dialog.close() }
}
