import type { Args } from '@/core/controller'
import { stack } from '@/core/stack'
import { afterNextFrame } from '@/core/utils/frames'

let latest = 0

/** Opens a page once the frame under it is drawn. Of several calls before that, the last one counts. */
export function openSoon(route: string, args: Args) {
  const turn = ++latest
  afterNextFrame(() => {
    if (turn === latest) stack.open(route, args)
  })
}
