import { messageOf } from '../../net/api-exception'
import { ToastUtil } from '../notes/toast-util'
import { whileWanted } from './while-busy'

/** Waits for code that a tap needs now. Nothing when it can't be fetched, which the person has then read, or when they have given up. */
export async function fetchCode<T>(code: Promise<T>): Promise<T | undefined> {
  try {
    return await whileWanted(code)
  } catch (error) {
    ToastUtil.show(messageOf(error, '网络异常，请稍后重试'))
  }
}
