import { ApiException } from '@/core/net/api-exception'
import { HttpError, OfflineError } from '@/core/net/http'
import { Stopped } from '@/core/stopped'
import { markPerson, stopUnless } from '../account/presence'
import type { Asked } from './deed'

/** Nobody can tell yet whether something was done. */
export class Unsettled extends Stopped {
  override readonly name = 'Unsettled'

  constructor(text: string, readonly asked?: Asked<unknown, unknown>) {
    super(text)
  }
}

/** Nothing has gone out, because the phone had no network. */
export class NotSent extends Stopped {
  override readonly name = 'NotSent'
}

/** Anything else leaves open whether the request was followed. */
export const isRefusal = (error: unknown) => error instanceof ApiException || error instanceof HttpError || error instanceof Stopped

/** For a request that can simply be repeated: without an answer it ends as `Unsettled`, too, and in silence once somebody else uses the app. */
export const answered = <Reply>(request: Promise<Reply>) => stopUnless(markPerson(), request.catch((error: unknown) => {
  if (isRefusal(error)) throw error
  throw error instanceof OfflineError ? new NotSent('网络未连接，请检查网络后重试') : new Unsettled('没有收到答复，可能已经生效')
}))
