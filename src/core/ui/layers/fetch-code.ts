import { ToastUtil } from '../notes/toast-util'
import { whileBusy } from './while-busy'

/** Waits for code that a tap needs now. Nothing when it can't be fetched: the person has then read so, and may tap again. */
export async function fetchCode<T>(code: Promise<T>): Promise<T | undefined> {
  try {
    return await whileBusy(code)
  } catch {
    ToastUtil.show('网络异常，请稍后重试')
  }
}
