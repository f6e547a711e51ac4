import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack, type Layer } from '@/core/stack'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { showNoticeDialog } from '@/core/ui/layers/notice-dialog'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { whileHere } from '@/services/account/presence'
import { offerCard, offerTopCard } from '../cards/offer-card'
import { shortageOf } from '../finances'
import { trackCardBuyClick } from '../merchant-events'
import { MerchantMainController } from '../merchant-main-controller'
import type { MerchantProject } from '../records/merchant-project'
import { needsContact } from './apply-redirect'
import { showProjectContactsSheet } from './editors/show-project-contacts-sheet'
import { showsContact } from './editors/shows-contact'
import { FAILURE, ProjectsController } from './projects-controller'
import RedirectSheet from './RedirectSheet.vue'

/** What the merchant does with a project from its card, and what is sold to them there. */
export class ProjectActions extends Controller {
  private readonly main = locator.get(MerchantMainController)
  private projects!: ProjectsController

  override onInit(_args: unknown, layer?: Layer) {
    this.projects = locator.use(ProjectsController, layer!)
  }

  async editRedirect(project: MerchantProject) {
    const { id, applyRedirectMethod } = project
    const code = await stack.show<number>('sheet', RedirectSheet, { applyRedirectMethod }).result
    if (!code) return
    await this.attempt(FAILURE, async () => {
      if (!needsContact(code) || await this.ensureContact(project)) await this.projects.setApplyRedirect(id, code)
    })
  }

  /** Lets a merchant who shows applicants no contact add one. Answers whether there is one now. */
  private async ensureContact(project: MerchantProject) {
    if (await whileHere(showsContact(project.id))) return true
    await showProjectContactsSheet(project)
    if (this.closed) return false
    if (await whileHere(showsContact(project.id))) return true
    ToastUtil.show('没有可展示的联系方式，跳转方式未修改')
    return false
  }

  explainLimit() {
    showNoticeDialog('提示', '免费帖子有流量上限限制，若想获得持续高额曝光，可购买置顶卡解除流量封顶，抢占各资源位')
  }

  /** Pauses or resumes the project at once. */
  toggle(project: MerchantProject) {
    return this.attempt(FAILURE, async () => {
      if (project.status === 'active') await this.projects.setStatus(project.id, 'paused')
      else if (project.status === 'paused' && await this.canResume(project)) await this.projects.setStatus(project.id, 'active')
    })
  }

  /** The same from the project's sheet, which stays open until the merchant is sure. */
  confirmPauseResume(project: MerchantProject, sheet: Layer) {
    return this.attempt(FAILURE, async () => {
      const pauses = project.status === 'active'
      if (!pauses && !await this.canResume(project, sheet)) return
      const isSure = pauses
        ? await showConfirmDialog('确认暂停', '暂停后该项目将暂时不可见，确定要暂停吗？', '确认暂停')
        : await showConfirmDialog('确认恢复', '确定要恢复该项目吗？', '确认恢复')
      if (!isSure) return
      sheet.close()
      await this.projects.setStatus(project.id, pauses ? 'paused' : 'active')
    })
  }

  /** Whether the merchant can pay for another application. If not, they are led to their wallet, and the `sheet` closes. */
  private async canResume({ deductionType }: MerchantProject, sheet?: Layer) {
    if (deductionType !== 3 && deductionType !== 4) return true
    const { finances } = this.projects
    // What was too little before may have been filled up in the wallet, or in another window.
    const isEnough = finances && !shortageOf(finances, deductionType)
    const lacking = !isEnough && shortageOf(await whileHere(this.projects.fetchFinanceStats()), deductionType)
    if (!lacking) return true
    if (await showConfirmDialog(`${lacking}不足`, `当前${lacking}不足以恢复该项目，请先充值`, '去充值')) {
      sheet?.close()
      stack.open('/merchant/balance')
    }
    return false
  }

  startRefresh(project: MerchantProject) {
    return this.attempt(FAILURE, async () => {
      const count = await whileHere(this.projects.fetchRefreshCardRemain())
      const last = await this.main.cardShop.refreshCard.clearUp(whileHere, async () => count)
      if (last?.isDone && last.isFresh && last.about.id === project.id) return
      if (count > 0) {
        if (await showConfirmDialog('提示', '消耗1张刷新卡提升项目曝光', '确定')) await this.projects.useRefreshCard(project, count)
      } else await offerCard('ref_card', true)
    })
  }

  buyRefreshCard() {
    return this.attempt(FAILURE, async () => {
      if (!await this.main.faceStatus.requireRealName({}, 'projects_refresh')) return
      trackCardBuyClick('refresh_card', 'projects_refresh')
      await offerCard('ref_card')
    })
  }

  /** From the head of the page, or from a project's card. */
  buyTopCard(from: 'page' | 'card') {
    return this.attempt(FAILURE, async () => {
      if (!await this.main.faceStatus.requireRealName({}, from === 'page' ? 'projects_top' : 'projects_item')) return
      trackCardBuyClick('top_card', from === 'page' ? 'projects_top' : 'projects_top_badge')
      await offerTopCard()
    })
  }
}
