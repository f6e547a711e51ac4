import { JsonObject } from '@/core/net/json-object'
import { formatAmount, formatTime, numberIn } from './format'
import type { WalletRecord } from './wallet-record'

const waiting = { text: '待审核', color: '#74c641' }
const refused = { text: '已拒绝', color: '#ff621a' }
const cancelled = { text: '已取消', color: '#ff621a' }
/** One that is paid needs no word. */
const statuses = new Map<unknown, WalletRecord['status']>([[0, waiting], [2, refused], [3, cancelled], [4, cancelled]])

export const RechargeRecord = {
  /** Money that a merchant has paid in, or was about to. */
  fromJson(json: unknown): WalletRecord {
    const from = new JsonObject(json)
    return {
      title: '充值(元)',
      timeText: formatTime(from.asText('createTime') ?? ''),
      amountText: formatAmount(numberIn(from.asText('amount')) / 100),
      rechargeType: from.asText('rechargeType') ?? 'wechat',
      status: statuses.get(from.get('status')),
    }
  },
}
