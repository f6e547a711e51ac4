import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { JsonObject, readPage } from '@/core/net/json-object'
import { numbered, PagedList } from '@/core/paged-list'
import { pickDate } from '@/core/ui/forms/pick-date'
import { pickOption } from '@/core/ui/forms/pick-option'
import { changeTypes } from './balance-change'
import type { WalletRecord } from './wallet-record'

const SIZE = 10
const FIRST_DAY = new Date(2020, 0, 1)

/** One kind of the wallet's records, the newest first. */
export class WalletRecords extends Controller {
  // What the person has picked. Days count from the next `search`, a type also from the next refresh.
  startDate = ''
  endDate = ''
  changeType = 0
  /** What those records were asked for with that are here. */
  private filter: { startDate?: string, endDate?: string, changeType?: number } = {}
  /** Why the last page has not come. */
  failure = ''
  readonly list = this.part(new PagedList(numbered(SIZE, (page, size) => this.fetch(page, size))))

  constructor(private readonly path: string, private readonly read: (json: unknown) => WalletRecord) {
    super()
  }

  pickDay = async (day: 'startDate' | 'endDate', title: string) => {
    const today = new Date()
    this[day] = await pickDate({ title, from: FIRST_DAY, to: today, chosen: this[day] || today.toLocaleDateString('sv') }) ?? this[day]
  }

  clearDay = (day: 'startDate' | 'endDate') => { this[day] = '' }

  pickType = async () => {
    this.changeType = await pickOption('选择类型', changeTypes, this.changeType) ?? this.changeType
  }

  get typeText() {
    return changeTypes.find(({ value }) => value === this.changeType)!.text
  }

  search = () => {
    this.filter = { startDate: this.startDate || undefined, endDate: this.endDate || undefined }
    return this.startOver()
  }

  startOver = () => {
    this.list.reset()
    return this.list.refresh()
  }

  private async fetch(current: number, size: number) {
    const filter = current === 1 ? { ...this.filter, changeType: this.changeType || undefined } : this.filter
    try {
      const from = new JsonObject(await ApiClient.merchant.get(this.path, { current, size, ...filter }))
      const total = from.asInt('total') ?? 0
      const before = (current - 1) * size
      const page = readPage(from.get('records'), this.read)
      return {
        ...page,
        // They come without ids. Counted from the oldest, each keeps its number when new ones come.
        items: page.items.map((record, index) => ({ ...record, id: String(total - before - index) })),
        hasMore: before + size < total,
        taken: () => { this.filter = filter },
      }
    } catch (error) {
      this.failure = messageOf(error, '加载失败，请下拉刷新重试')
      throw error
    }
  }
}
