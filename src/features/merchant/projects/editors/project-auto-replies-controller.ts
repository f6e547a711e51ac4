/*
 * Lets a merchant read, add, change and sort the automatic replies of one project. Loading, the
 * request queue and failure toasts come from the base class, which uses `read`, `keyOf` and
 * `bodyOf` from here. A new order shows at once through `sorted`, while `list` takes it only after
 * the back end has answered.
 */
import { ApiClient } from '@/core/net/api-client'
import { readList } from '@/core/net/json-object'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { answered } from '@/services/deeds/answered'
import { AutoReply, type AutoReplyType } from './auto-reply'
import { Draft } from './draft'
import { ProjectEntriesController } from './project-entries-controller'

/**
 * Ids that match no reply are skipped, and replies that `ids` doesn't name go last: c, a on a, b,
 * c gives c, a, b.
 */
const sortedBy = (ids: readonly string[], replies: readonly AutoReply[]) =>
  [...ids.flatMap(id => replies.filter(reply => reply.id === id)), ...replies.filter(({ id }) => !ids.includes(id))]

/** What applicants to one project read at once, one after the other. */
export class ProjectAutoRepliesController extends ProjectEntriesController<AutoReply, AutoReplyType> {
  protected readonly names = { all: 'auto-replies', one: 'auto-reply', title: '自动回复' }
  /** The order that the back end doesn't know yet. */
  private sorted?: readonly string[]

  protected read = (reply: unknown[]) => readList(reply, AutoReply.fromJson)
  protected keyOf = ({ id }: AutoReply) => id
  protected bodyOf = ({ replyType, content, enabled }: AutoReply) => ({ replyType, content, enabled: Number(enabled) })

  get autoReplies(): readonly AutoReply[] {
    return this.sorted ? sortedBy(this.sorted, this.entries) : this.entries
  }

  startAdding = (type: AutoReplyType) => this.write(new Draft(type))

  startEditing = ({ id, replyType, content }: AutoReply) =>
    this.write(new Draft(replyType, { key: id, ...replyType === 'image' ? { picture: content } : { text: content } }))

  save = async (draft: Draft<AutoReplyType>) => {
    const { key, type } = draft
    if (draft.isEmpty) return ToastUtil.show(type === 'image' ? '请选择图片' : '请输入自动回复内容')
    const isSaved = key
      ? await draft.save('修改失败，请重试', () => this.update(key, reply => ({ ...reply, content: draft.content })))
      : await draft.save('添加失败，请重试', () => this.add({ replyType: type, content: draft.content }))
    if (isSaved) this.cancel(draft)
  }

  /** Puts the replies into another order. When that fails, all go back to what the back end has. */
  sort = async (ids: readonly string[]) => {
    this.sorted = ids
    const isDone = await this.change('排序失败，请重试', () => this.inOrder(async () => {
      // Sorts the list as it is when its turn comes, so a reply added since `sort` was called is
      // sent as well, at the end.
      const replies = sortedBy(ids, this.list)
      await answered(ApiClient.merchant.put(`${this.root}/auto-replies/sort`, { body: replies.map(({ id }) => id) }))
      this.list = replies
    }))
    // A later sort may have put its own order here meanwhile, and that one must stay.
    if (this.sorted === ids) this.sorted = undefined
    if (!isDone) await this.load()
  }
}
