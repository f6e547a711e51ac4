import { shallowRef } from 'vue'

type ToastType = 'info' | 'success' | 'error'

interface Toast {
  text: string
  type: ToastType
}

const DISPLAY = 1500

/** The toast that is showing; `ToastHost` draws it above all pages. */
export const currentToast = shallowRef<Toast>()
let lastText: string | undefined
let timer: ReturnType<typeof setTimeout>

/** Short messages. A new one replaces the one that shows; the same text again within 1.5 seconds is dropped. */
export const ToastUtil = {
  show: (text: string) => showToast(text, 'info'),
  success: (text: string) => showToast(text, 'success'),
  error: (text: string) => showToast(text, 'error'),
}

function showToast(text: string, type: ToastType) {
  if (!text || text === lastText) return
  lastText = text
  currentToast.value = { text, type }
  clearTimeout(timer)
  timer = setTimeout(() => {
    lastText = undefined
    currentToast.value = undefined
  }, DISPLAY)
}
