/*
 * Lists the complaints of the side in use, page by page, and narrows them to one status on
 * request.
 */
import { Controller } from '@/core/controller'
import { PagedList } from '@/core/paged-list'
import { stack } from '@/core/stack'
import { pickOption } from '@/core/ui/forms/pick-option'
import type { ComplaintItem } from './complaint'
import { complaintSide, pagesOf } from './complaint-side'

/**
 * Real filter values are positions from 0 up, so -1 can't be one of them.
 */
const ALL = -1

/** The complaints that somebody has filed, or that concern their projects. */
export class ComplaintListController extends Controller {
  readonly side = complaintSide()
  readonly filters = [{ value: ALL, text: '全部' }, ...(this.side.filters ?? []).map(({ text }, value) => ({ value, text }))]
  filter = ALL
  /**
   * The filter is read anew for each page, so it has to be set before the list is refreshed.
   */
  readonly list = this.part(new PagedList(pagesOf(this.side, () => this.filter === ALL ? undefined : this.filter)))

  override onInit() {
    void this.list.load()
  }

  get filterText() {
    return this.filters.find(({ value }) => value === this.filter)!.text
  }

  chooseFilter = async () => {
    const filter = await pickOption('选择状态', this.filters, this.filter)
    // A sheet closed without a choice, or with the same one, asks for nothing.
    if (filter === undefined || filter === this.filter) return
    this.filter = filter
    this.list.reset()
    await this.list.refresh()
  }

  open = ({ id }: ComplaintItem) => stack.open(this.side.detailPage, id)
}
