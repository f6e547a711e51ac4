import { platform } from '@/platform'
import { ToastUtil } from './toast-util'

/** Copies a text, and tells the person so, or that it can't be done. */
export async function copyText(text: string, done = '已复制', tell = ToastUtil.success) {
  try {
    await platform.launcher.copyText(text)
    tell(done)
  } catch {
    ToastUtil.error('复制失败')
  }
}
