import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ApiException, messageOf } from '@/core/net/api-exception'
import { NoAnswerError } from '@/core/net/http'
import { isObject, JsonObject, textOf } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import { stack, type Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { shareRunning } from '@/core/utils/share-running'
import { untilNewest } from '@/core/utils/until-newest'
import { publisherOn } from '@/features/im/banners/publisher-on'
import { FeeWatch } from '@/features/pay/fee/fee-watch'
import { forgetFee } from '@/features/pay/fee/kept-fee'
import { isFeePaid, isKeptFeePaid } from '@/features/pay/fee/run-payment-verification'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { switchToMerchant } from '@/services/account/identity-switch'
import { merchantImId } from '@/services/account/im-id'
import { visit } from '@/services/account/visit'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { RemoteAppConfig } from '@/services/config/remote-app-config'
import { ProjectCard, type ApplyStatus } from '@/services/project-card'
import { applied, fetchApplyStatus } from '../apply/application'
import { openProjectDetail } from '../open-project'
import type { JobDetailArgs } from '../pages'
import { ProjectFeed } from '../project-feed'
import type { ProjectSource } from '../project-source'
import { favoriteChanged, setFavorite } from '../set-favorite'

const HINT_DELAY = 3000
const BROWSE_SECONDS = 30
const MOST_RECOMMENDED = 20
const GONE = '项目不存在或已下架'

/** One project's page. Each opening has a controller of its own. */
export class JobDetailController extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly config = locator.get(DeviceConfigService).config
  private jobId = ''
  /** Where the page was opened from. */
  source: ProjectSource = { source: '', source_name: '' }
  fromChat = false

  project?: ProjectCard
  /** Why there is none, in the back end's words. */
  failure?: string
  loading = true
  cooperationDesc = ''
  jumpType = 1
  jumpValue = ''
  publishType = 1

  isFavorite = false
  applyStatus: ApplyStatus = 'notApplied'
  /** Whether the back end has told the status when it was last asked. */
  applyStatusKnown = false
  /** Whether the status is being asked for and not known yet. */
  applyStatusLoading = false
  applyFailMessage = ''
  /** They have paid the fee, and only have to apply. */
  isFeePaid = false
  /** Why the back end has refused the last application, perhaps although its fee is paid. */
  feeRefusal = ''
  /** The publisher's account in the IM cloud, once known. */
  chatPeerId = ''
  applyId = ''
  /** The person has nothing to do but wait for their application. */
  applying = false
  private isHintDue = false
  private stopSlideHint?: () => void

  readonly detailTabs = RemoteAppConfig.menuItems(this.config, 'detail_tab').map(({ id, name }) =>
    ({ name, feed: new ProjectFeed({ categoryId: id, extra: { size: MOST_RECOMMENDED } }) }))
  detailTabIndex = 0

  /** For so long the project still has to be looked at for a reward. */
  browseSecondsLeft = 0

  override onInit(args: JobDetailArgs, layer?: Layer) {
    const { jobId, source = '', source_name = '', tab, tab_name = '', sourceDetail } = args
    this.jobId = textOf(jobId ?? '')                   // links and web pages may have a number
    if (layer) {
      publisherOn.set(layer, () => this.chatPeerId)
      this.part(new FeeWatch(layer, this.lookForFee))
    }
    this.source = { source, source_name, ...tab && { tab, tab_name }, ...sourceDetail && { sourceDetail } }
    this.fromChat = args.fromChat === true
    if (args.fromActivityBrowse) this.startBrowseCountdown(args, layer)
    const isShown = (id: string) => id === this.shownId
    this.on(favoriteChanged, ({ id, isFavorite }) => {
      if (isShown(id)) this.isFavorite = isFavorite
    })
    this.on(applied, ({ id, publisher, applyId }) => {
      if (!isShown(id)) return
      Object.assign(this, { applyStatus: 'applied', chatPeerId: publisher, applyId })
      void this.refreshApplyStatus()
    })
    for (const { feed } of this.detailTabs) this.own(() => feed.close())
    if (!this.auth.isLoggedIn) {
      // What a guest was shown may be different for the user.
      const stop = this.on(this.auth.loggedIn, () => {
        stop()
        void this.fetchDetail()
      })
    }
    this.start()
  }

  /** Loads the page, at first or for another try. */
  start = () => {
    if (this.jobId) AnalyticsService.trackEvent('job_detail_enter', this.eventParams)
    void this.fetchDetail()
  }

  /** Known before the project is here. */
  private get shownId() {
    return this.project?.id ?? this.jobId
  }

  get eventParams() {
    const { sourceDetail, ...source } = this.source
    return { job_id: this.jobId, ...source }
  }

  /** Loads the project. What is shown stays until the answer is here. */
  fetchDetail = async () => {
    const isNewest = this.turn('detail')
    this.loading = true
    try {
      const reply = await ApiClient.user.get(path`/app/project/detail/${this.jobId}`)
      if (!isNewest()) return
      if (!isObject(reply) || !new JsonObject(reply).asText('id')) throw new ApiException(0, GONE)
      this.read(reply)
      if (this.auth.isLoggedIn && !this.fromChat && this.jumpType !== 3) void this.refreshApplyStatus('notApplied')
      void this.loadRecommendations()
      this.hintSoon()
    } catch (error) {
      if (!isNewest()) return
      if (this.project && error instanceof NoAnswerError) ToastUtil.show('加载失败，请稍后重试')
      else {
        this.project = undefined
        this.failure = error instanceof ApiException ? error.message : undefined
      }
    } finally {
      if (isNewest()) this.loading = false
    }
  }

  /** Strict: one value of another kind, and there is no project. */
  private read(reply: unknown) {
    const from = new JsonObject(reply)
    const read = {
      project: ProjectCard.fromDetailJson(reply),
      isFavorite: from.get('favorited') === true,
      cooperationDesc: from.text('cooperationDesc') ?? '',
      jumpType: from.int('jumpType') ?? 1,
      jumpValue: from.text('jumpValue') ?? '',
      publishType: from.int('publishType') ?? 1,
    }
    Object.assign(this, read)
  }

  /** A back end that names no status means `unnamed`. */
  refreshApplyStatus = untilNewest(async (unnamed: ApplyStatus = this.applyStatus) => {
    const isNewest = this.turn('status')
    const isNews = this.applyStatusLoading = !this.applyStatusKnown
    try {
      const reply = await fetchApplyStatus(this.jobId)
      if (!isNewest()) return
      this.takeStatus(reply, unnamed)
      this.applyStatusKnown = true
      if (!this.project) return
      if (this.applyStatus === 'applied') void forgetFee(this.project)
      else if (isNews && this.applyStatus !== 'failed') void isFeePaid(this.project).then(isPaid => { this.isFeePaid = isPaid }, () => {})
    } catch {
      if (isNewest()) this.applyStatusKnown = false
    } finally {
      if (isNewest()) this.applyStatusLoading = false
    }
  })

  /** Asks only about an order of this phone. Answers whether its payment may still come. */
  private async lookForFee() {
    const isPaid = await isKeptFeePaid({ id: this.shownId }).catch(() => undefined)
    if (isPaid !== undefined) this.isFeePaid = isPaid
    return isPaid === false
  }

  private takeStatus(from: JsonObject, unnamed: ApplyStatus) {
    switch (from.get('status')) {
      case -1:
        this.applyStatus = 'hidden'
        break
      case 0:
        this.applyFailMessage = from.text('failMessage') ?? ''
        this.applyStatus = 'failed'
        break
      case 1:
        this.chatPeerId = merchantImId(from.text('mchImAccount') ?? '')
        this.applyStatus = 'applied'
        break
      default:
        this.applyStatus = unnamed
    }
  }

  /** Points at the way to apply, to whoever has not found it by then. */
  private hintSoon() {
    this.stopSlideHint?.()
    this.isHintDue = false
    this.stopSlideHint = this.after(HINT_DELAY, () => { this.isHintDue = true })
  }

  get showSlideHint() {
    return this.isHintDue && this.applyStatus !== 'applied'
  }

  get isWebPage() {
    return Boolean(this.project) && this.jumpType === 3
  }

  /** A bar that slides comes whole or not at all. */
  get offersBar() {
    return !this.fromChat && this.applyStatus !== 'hidden' && !(this.applyStatusLoading && this.project?.slideApplyEnabled)
  }

  get offersShare() {
    return this.jumpType === 1 && this.config?.projectShareEnabled === true
  }

  /** What invites the reader to publish too. */
  get publishInvitation() {
    return this.config?.identitySwitch === 1 && this.project?.itemUsage?.label
  }

  get adId() {
    return RemoteAppConfig.firstAdMenuItem(this.config, 'detail_ad')?.adConfig?.adId
  }

  /** What else the reader may like; a long picture stands alone. */
  get recommended(): ProjectFeed | undefined {
    return this.jumpType === 2 ? undefined : this.detailTabs[this.detailTabIndex]?.feed
  }

  selectDetailTab = (index: number) => {
    this.detailTabIndex = index
    void this.loadRecommendations()
  }

  async loadRecommendations() {
    const { detailTabIndex } = this
    const feed = this.detailTabs[detailTabIndex]?.feed
    await feed?.refresh()
    if (detailTabIndex === 0 && feed?.items.length && !feed.failed) AnalyticsService.trackEvent('detail_recommend_view')
  }

  openRecommended = (project: ProjectCard) => {
    const sourceDetail = this.recommended?.lastRequestParams
    openProjectDetail(project, { source: 'detail_recommend', source_name: '详情推荐位', sourceDetail }, { replaceWhenDeep: true })
  }

  /** One at a time: another tap meanwhile is none. */
  toggleFavorite = shareRunning(async () => {
    if (!this.auth.isLoggedIn) return void await ensureLoggedIn()
    const { project } = this
    if (!project) return
    const added = !this.isFavorite
    this.isFavorite = added
    try {
      await setFavorite(project, added)
      AnalyticsService.trackEvent(added ? 'job_favorite' : 'job_unfavorite', { job_id: project.id })
      ToastUtil.show(added ? '已收藏' : '已取消收藏')
    } catch (error) {
      this.isFavorite = !added
      ToastUtil.show(messageOf(error, '操作失败'))
    }
  })

  openComplaint = async () => {
    await visit('/complaint', { projectId: this.shownId || null })
  }

  openPublisher = ({ mchUserId, publisherName, publisherAvatar, isVerified }: ProjectCard) =>
    stack.open('/company/detail', { mchUserId: mchUserId ?? '', name: publisherName, avatar: publisherAvatar, isVerified })

  publish = () => {
    AnalyticsService.trackEvent('detail_publish')
    void switchToMerchant()
  }

  /** Only seconds in which somebody can see the project count, or a phone in a pocket would earn coins. */
  private startBrowseCountdown({ browseSeconds = BROWSE_SECONDS, onBrowseComplete, onBrowseCancelled }: JobDetailArgs, layer?: Layer) {
    this.browseSecondsLeft = Math.max(1, browseSeconds)
    const stop = this.every(1000, () => {
      const isSeen = this.project && platform.app.inFront && (!layer || stack.page === layer)
      if (!isSeen || --this.browseSecondsLeft > 0) return
      stop()
      onBrowseComplete?.()
    })
    this.own(() => { if (this.browseSecondsLeft > 0) onBrowseCancelled?.() })
  }
}
