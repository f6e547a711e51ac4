import { JsonObject } from '@/core/net/json-object'

/** A task that others have published, done for money on a web page of its own. */
export type BountyTask = ReturnType<typeof readBountyTask>

export function readBountyTask(json: unknown) {
  const from = new JsonObject(json)
  const { text, number } = from
  const [settled, surplus] = [number('settledQuantity'), number('surplusQuantity')]
  return {
    id: from.asId('id') ?? '',
    title: text('title') ?? text('name') ?? '',
    headImg: text('headImg') ?? '',
    detailUrl: text('detailUrl') ?? '',
    isTop: number('hasTop') === 1,
    /** In yuan. */
    price: text('unitPrice') ?? '0',
    stats: [settled !== null && `${settled}人已赚`, surplus !== null && `剩余数：${surplus}`].filter(Boolean).join(' ｜ '),
    tags: [text('categoryName'), number('quickAudit') === 1 && '极速快审', number('hasSecurityDeposit') === 1 && '保证金'].filter(tag => typeof tag === 'string' && tag !== '') as string[],
  }
}
