import { messageOf } from '../../net/api-exception'
import { stack } from '../../stack'
import { ToastUtil } from '../notes/toast-util'
import { untilLeft, whileWanted } from './while-busy'

/** Waits for the code of what a tap opens. Nothing when it can't be fetched, which the person has then read, or when they have given up or gone to another page. */
export async function fetchCode<T>(code: Promise<T>): Promise<T | undefined> {
  const { page } = stack
  try {
    const fetched = await whileWanted(untilLeft(code))
    return stack.page === page ? fetched : undefined
  } catch (error) {
    ToastUtil.show(messageOf(error, '网络异常，请稍后重试'))
  }
}
