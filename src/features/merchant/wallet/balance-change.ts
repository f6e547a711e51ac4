import { JsonObject } from '@/core/net/json-object'
import { formatTime, numberIn } from './format'
import type { WalletRecord } from './wallet-record'

const types = ['', '充值', '消费', '退款', '系统调整', '报名消耗', '赠送', '系统充值']

/** What the changes can be narrowed to; 0 stands for all. */
export const changeTypes = [{ value: 0, text: '全部' }, ...[1, 3, 5, 6, 7].map(value => ({ value, text: types[value]! }))]

export const BalanceChange = {
  /** Something that has changed what a merchant has. The back end may have words of its own for how much. */
  fromJson(json: unknown): WalletRecord {
    const from = new JsonObject(json)
    const amount = numberIn(from.asText('changeAmount')).toFixed(2)
    return {
      title: types[from.asInt('changeType') ?? 0] ?? '',
      timeText: formatTime(from.asText('createTime') ?? ''),
      amountText: from.asText('displayTitle') || amount,
      color: Number(amount) > 0 ? '#00aa55' : '#ff621a',
    }
  },
}
