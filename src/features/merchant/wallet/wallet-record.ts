/** What a row of the wallet shows. */
export interface WalletRecord {
  title: string
  timeText: string
  amountText: string
  /** The amount's colour, unless it is the usual one. */
  color?: string
  /** With what it was paid: "wechat", "alipay" or "toBank". */
  rechargeType?: string
  status?: { text: string, color: string }
}
