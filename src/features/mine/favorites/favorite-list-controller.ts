import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { messageOf } from '@/core/net/api-exception'
import { isObject, JsonObject, readPage } from '@/core/net/json-object'
import { numbered, PagedList } from '@/core/paged-list'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { openProjectDetail } from '@/features/projects/open-project'
import { favoriteChanged, setFavorite } from '@/features/projects/set-favorite'
import { ProjectCard } from '@/services/project-card'

const SIZE = 10
const PROJECTS = 1

/** The projects that the person has kept, the newest first. */
export class FavoriteListController extends Controller {
  readonly list = this.part(new PagedList(numbered(SIZE, fetchFavorites)))
  /** Off the page, while the back end is still asked. */
  private leaving: readonly string[] = []

  override onInit() {
    this.on(favoriteChanged, ({ id, isFavorite }) => {
      if (isFavorite) void this.list.refresh()
      else this.list.remove(id)
    })
    void this.list.load()
  }

  get shown() {
    const { list, leaving } = this
    const items = list.items.filter(({ id }) => !leaving.includes(id))
    return { ...list.shown, items, loading: list.shown.loading || !items.length && leaving.length > 0 }
  }

  open = (project: ProjectCard) => void openProjectDetail(project)

  /** Takes the project off the page at once; a refusal brings it back to its place. */
  async removeFavorite(project: ProjectCard) {
    const { id } = project
    if (this.leaving.includes(id)) return
    this.leaving = [...this.leaving, id]
    try {
      await setFavorite(project, false)
      ToastUtil.success('已取消收藏')
      if (!this.list.items.length && this.list.hasMore) await this.list.refresh()
    } catch (error) {
      ToastUtil.show(messageOf(error, '操作失败'))
    } finally {
      this.leaving = this.leaving.filter(other => other !== id)
    }
  }
}

async function fetchFavorites(pageNo: number, size: number) {
  return readFavorites(await ApiClient.user.post('/app/project/favorite/list', { body: { type: PROJECTS, pageNo, size } }))
}

/** Back ends name the list differently, and not all say whether there is more: then a full page may not be the last. */
export function readFavorites(answer: unknown) {
  const { records, items, list, hasMore } = isObject(answer) ? answer : {}
  const entries = readPage(records ?? items ?? list, entry => new JsonObject(entry).get('project'))
  const page = readPage(entries.items.filter(project => project !== null), json => ProjectCard.fromJson(json))
  const { came, isUnreadable } = entries
  return { ...page, came, isUnreadable: isUnreadable || page.isUnreadable, hasMore: hasMore === undefined ? came >= SIZE : hasMore === true }
}
