/*
 * Loads two paged lists of contacts that differ only in the path they ask, and opens a chat from a
 * row. The shared base class loads the first page when it is initialised and refreshes the list
 * whenever an application has been made.
 */
import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { isObject, readPage } from '@/core/net/json-object'
import { numbered, PagedList } from '@/core/paged-list'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { applied } from '@/features/projects/apply/application'
import { openChat } from '@/services/im/open-chat'
import { ContactRecord } from './contact-record'

const SIZE = 20

/** Publishers with whom the person has been in contact, the latest first. */
export abstract class ContactListController extends Controller {
  /**
   * A subclass sets this only after the base class has been constructed, so it may be read in a
   * request but not while `list` is being built. Loading therefore begins in `onInit`.
   */
  protected abstract readonly path: string
  readonly list = this.part(new PagedList(numbered(SIZE, async (page, size) => {
    const answer = await ApiClient.user.post(this.path, { body: { page, size } })
    const { items, hasMore } = isObject(answer) ? answer : {}
    return { ...readPage(items, ContactRecord.fromJson), hasMore: hasMore === true }
  })))

  override onInit() {
    this.on(applied, () => void this.list.refresh())
    void this.list.load()
  }

  openChat = ({ mchImAccountId, mchNickname, projectId, applyId, projectTitle }: ContactRecord) => {
    // The account is empty text when the record came without one, and then there is nobody to
    // write to.
    if (mchImAccountId) openChat({ userID: mchImAccountId, showName: mchNickname, projectId, applyId, projectTitle })
    else ToastUtil.show('暂时无法联系发布者')
  }
}

/** Those who have written to the person. */
export class ContactMeController extends ContactListController {
  protected readonly path = '/app/apply/contact-me'
}

/** Those to whom the person has turned. */
export class MyContactsController extends ContactListController {
  protected readonly path = '/app/apply/my-contacts'
}
