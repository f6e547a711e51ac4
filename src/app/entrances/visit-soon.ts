import type { Given, PageArgs, PageName } from '@/core/pages'
import { afterNextFrame } from '@/core/utils/frames'
import { visit } from '@/services/account/visit'

let latest = 0

/** Visits a page once the frame under it is drawn. Of several calls before that, the last one counts. */
export function visitSoon<N extends PageName>(name: N, ...args: Given<PageArgs[N]>) {
  const turn = ++latest
  afterNextFrame(() => {
    if (turn === latest) void visit(name, ...args)
  })
}
