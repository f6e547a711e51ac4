import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { readPage } from '@/core/net/json-object'
import { PagedList } from '@/core/paged-list'
import { log } from '@/core/utils/log'
import { FaqListItem } from './faq-item'

interface FaqTab {
  name: string
  questions: PagedList<FaqListItem>
}

/** The users' questions in tabs, each of which loads when it is first chosen. */
export class FaqController extends Controller {
  /** None until the first tab's questions are here too. */
  tabs?: readonly FaqTab[]
  failed = false
  currentIndex = 0

  override onInit() {
    void this.loadTabs()
  }

  loadTabs = async () => {
    this.failed = false
    try {
      const names = await ApiClient.user.get('/app/user/faq/tabs')
      const tabs = Array.isArray(names) ? names.filter(name => typeof name === 'string').map(this.makeTab) : []
      await tabs[0]?.questions.load()
      this.tabs = tabs
    } catch (error) {
      log('[Help] loadTabs error:', error)
      this.failed = true
    }
  }

  private makeTab(name: string): FaqTab {
    const fetch = async () => readPage(await ApiClient.user.get('/app/user/faq/tab', { tabName: name }), FaqListItem.fromJson)
    return { name, questions: this.part(new PagedList(fetch)) }
  }

  selectTab = (index: number) => {
    this.currentIndex = index
    void this.tabs?.[index]?.questions.load()
  }

  /** The words of a question that has been listed. */
  questionOf(id: string) {
    return this.tabs?.flatMap(({ questions }) => questions.items).find(item => item.id === id)?.question
  }
}
