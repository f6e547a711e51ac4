/*
 * Holds what a merchant writes about a project and carries it to the back end, for a new project
 * as well as for a changed one. Opening fills the fields from the chosen category or from the
 * loaded project and remembers them as text; a later difference counts as unsaved writing.
 * Submitting goes through checks and questions first, then the pictures, then the project itself,
 * whose body needs the addresses the pictures get by being uploaded. A publication whose answer
 * got lost is remembered, so that trying again doesn't silently create a second project.
 */
import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ApiException, messageOf } from '@/core/net/api-exception'
import { idValue } from '@/core/net/json'
import { textOf } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import type { PageArgs } from '@/core/pages'
import { stack, type Layer } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { guardForm } from '@/core/ui/forms/guard-form'
import { pickOption, type Option } from '@/core/ui/forms/pick-option'
import { showRegionPicker } from '@/core/ui/forms/region-picker'
import { RegionSelection } from '@/core/ui/forms/region-selection'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { truncateWithEllipsis } from '@/core/utils/truncate-with-ellipsis'
import { markPlace } from '@/services/account/presence'
import { UserInfo } from '@/services/account/user-info'
import { Addition } from '@/services/deeds/addition'
import { answered, Unsettled } from '@/services/deeds/answered'
import { trackPublishSubmit, type PublishSource } from '../merchant-events'
import { MerchantMainController } from '../merchant-main-controller'
import { needsContact, type applyRedirects } from '../projects/apply-redirect'
import type { ContactType } from '../projects/contact-method'
import { fetchProjects } from '../projects/fetch-projects'
import { fetchProjectTags, type ProjectTag } from '../projects/project-tag'
import { published } from '../projects/published'
import { FormContact, projectPictures } from './form-contact'
import { readWrittenProject, type Gender } from './written-project'

export const MOST_PICTURES = 5
const YOUNGEST = 16
const OLDEST = 100
/**
 * Both ends are included: 100 - 16 + 1 = 85 entries. The type allows null because pickAge adds a
 * choice that stands for no age.
 */
const ages = Array.from({ length: OLDEST - YOUNGEST + 1 }, (_, index): Option<number | null> => ({ value: YOUNGEST + index, text: `${YOUNGEST + index} 岁` }))

/** A contact stands for itself. */
type FormPart = 'title' | 'description' | 'pictures' | 'redirect' | 'contacts' | FormContact['key']
type Redirect = typeof applyRedirects[number]['code']

/** The form in which merchants write a new project, or change one of theirs. */
export class PublishController extends Controller {
  private layer!: Layer
  /** The project that is being changed; a new one has none. */
  projectId?: string
  private fromSource?: PublishSource
  /** The merchant has to see that part again. */
  readonly refused = new Emitter<FormPart>()
  /** Until a project has come whole, nothing can be saved over it. */
  isLoaded = false
  /** Why it couldn't be loaded, once that is known. */
  failure = ''
  private asOpened = ''

  categoryId = ''
  categoryName = ''
  title = ''
  description = ''
  readonly pictures = this.part(projectPictures())
  tags: readonly ProjectTag[] = []
  areTagsMissing = false
  selectedTagIds: readonly string[] = []
  redirectMethod?: Redirect = 2
  contacts: readonly FormContact[] = []
  isRequirementsExpanded = false
  ageMin: number | null = null
  ageMax: number | null = null
  gender?: Gender
  regions: readonly RegionSelection[] = []

  /**
   * The last function supplies the ids of the merchant's projects, by which a project whose answer
   * got lost can still be found. The one before it words what is uncertain, for the message the
   * merchant reads.
   */
  private readonly publishing = new Addition<{ title: string }>('project', ({ title }) => `“${truncateWithEllipsis(title)}”是否发布成功`,
    async () => (await fetchProjects(1, 100)).items.map(({ id }) => id))
  /** Of a project that has been published although its answer got lost. */
  private publishedTitle = ''
  private profile?: UserInfo
  /**
   * Drawn at random once per form and not computed from any data: 98.1 plus up to 1.7.
   */
  readonly attractionRate = `${(98.1 + Math.random() * 1.7).toFixed(1)}%`

  /**
   * A new project can be written at once, without waiting for tags or profile; an existing one
   * begins only when its details have been read. The category is assigned before begin, so it
   * belongs to the snapshot and doesn't count as writing.
   */
  override onInit(args: PageArgs['/merchant/publish'], layer: Layer) {
    this.layer = layer
    guardForm(this, layer)
    if ('projectId' in args) {
      this.projectId = args.projectId
      void this.fetchProjectDetail()
    } else {
      const { categoryId, categoryName, fromSource } = args
      Object.assign(this, { categoryId, categoryName, fromSource })
      this.begin()
      void this.fetchTags()
      void this.fetchProfile()
    }
  }

  /**
   * Has to come after the fields and pictures are filled in, or the loaded values themselves would
   * look like changes of the merchant's.
   */
  private begin() {
    this.isLoaded = true
    this.asOpened = this.asText
  }

  /**
   * The written body takes pictures by address, so the lists are added to notice those that have
   * been picked but not uploaded. The tags on offer are left out and may arrive late without
   * making the form look changed.
   */
  private get asText() {
    return textOf([this.written, this.pictures.list, this.contacts.map(({ pictures }) => pictures.list)])
  }

  get isWritten() {
    return this.isLoaded && this.asText !== this.asOpened
  }

  /** What the page calls the thing that is published. */
  get kindWord() {
    return this.categoryName.includes('副业') ? '副业' : '项目'
  }

  fetchTags = async () => {
    try {
      this.tags = await fetchProjectTags()
      this.areTagsMissing = false
    } catch (error) {
      log('[Publish] fetchTags error:', error)
      // Tags from an earlier request stay usable, so a failure matters only while there are none.
      this.areTagsMissing = !this.tags.length
    }
  }

  async fetchProjectDetail() {
    this.failure = ''
    void this.fetchTags()
    try {
      // The whole answer is read before a field is touched; one that can't be read leaves the form
      // as it was.
      const { images, contacts, ...written } = readWrittenProject(await ApiClient.merchant.get(path`/merchant/project/${this.projectId}`))
      if (this.closed) return
      this.pictures.show(images)
      Object.assign(this, { ...written, contacts: contacts.map(contact => this.part(new FormContact(contact.type, contact))) })
      this.begin()
    } catch (error) {
      log('[Publish] fetchProjectDetail error:', error)
      this.failure = messageOf(error, '项目加载失败，请重试')
    }
  }

  toggleTag(id: string) {
    const { selectedTagIds } = this
    // A limit of 0, which also applies without a main controller, means no limit. Removing is
    // tried first and so works at the limit too: with a limit of 1 and tag 1 chosen, tag 2 is
    // refused, but tag 1 can go.
    const limit = locator.find(MerchantMainController)?.settings.info.canSetTagCount ?? 0
    if (selectedTagIds.includes(id)) this.selectedTagIds = selectedTagIds.filter(other => other !== id)
    else if (limit > 0 && selectedTagIds.length >= limit) ToastUtil.show(`最多选择 ${limit} 个标签`)
    else this.selectedTagIds = [...selectedTagIds, id]
  }

  toggleRedirectMethod(code: Redirect) {
    this.redirectMethod = this.redirectMethod === code ? undefined : code
  }

  get needsContact() {
    return needsContact(this.redirectMethod)
  }

  addContact(type: ContactType) {
    this.contacts = [...this.contacts, this.part(new FormContact(type))]
  }

  removeContact(contact: FormContact) {
    this.contacts = this.contacts.filter(other => other !== contact)
    contact.close()
  }

  async pickAge(bound: 'ageMin' | 'ageMax') {
    const title = bound === 'ageMin' ? '选择最小年龄' : '选择最大年龄'
    const age = await pickOption(title, ages, this[bound], { value: null, text: '清除' })
    // Dismissing the sheet gives undefined and keeps the age; null is the answer of 清除 and empties
    // it.
    if (age !== undefined) this[bound] = age
  }

  clearAges() {
    Object.assign(this, { ageMin: null, ageMax: null })
  }

  setGender(gender: Gender) {
    this.gender = this.gender === gender ? undefined : gender
  }

  clearGender() {
    this.gender = undefined
  }

  async addRegion() {
    const region = await showRegionPicker()
    if (region && !this.regions.some(other => RegionSelection.equal(other, region))) this.regions = [...this.regions, region]
  }

  removeRegion(index: number) {
    this.regions = this.regions.filter((_, other) => other !== index)
  }

  /**
   * The question about an earlier publication comes before the upload, so no pictures are sent for
   * a project that isn't wanted. A change to an existing project skips both questions.
   */
  submit() {
    if (this.busy) return
    const { projectId } = this
    // Taken before the first wait, so it stands for the place where the merchant submitted.
    const isStillHere = markPlace()
    const act = projectId ? '编辑' : '发布'
    const done = this.attempt(`${act}失败，请重试`, async () => {
      if (!projectId && !await this.confirmProfileBeforePublish()) return
      if (this.fault) return this.refuse(...this.fault)
      if (!projectId && !await this.isWanted(isStillHere)) return
      await this.upload()
      await this.send()
      ToastUtil.success(`${act}成功`)
      published.emit()
      if (!projectId) trackPublishSubmit(this.fromSource, { id: this.categoryId, name: this.categoryName })
      if (this.fromSource?.startsWith('candidates') && isStillHere()) this.showProjects()
      else this.layer.close()
    })
    // The form may be left while a submit is under way. Holding the pictures until it is done lets
    // the remaining ones still be uploaded.
    this.allPictures.forEach(pictures => pictures.hold(done))
    return done
  }

  /** Where the first thing is missing, and what, in the merchant's words. */
  private get fault(): [part: FormPart, text: string] | undefined {
    if (!this.title.trim()) return ['title', '请输入项目标题']
    if (!this.description.trim()) return ['description', '请输入项目描述']
    if (!this.redirectMethod) return ['redirect', '请选择报名跳转方式']
    if (!this.needsContact) return undefined
    // Disabled contacts are sent but not checked. With an empty disabled contact and an enabled
    // WeChat contact without a value, the second one's key comes back with 请输入微信.
    const open = this.contacts.filter(({ enabled }) => enabled)
    if (!open.length) return ['contacts', '请至少添加一个联系方式']
    const faulty = open.find(({ fault }) => fault)
    return faulty && [faulty.key, faulty.fault!]
  }

  private refuse(part: FormPart, text: string) {
    this.refused.emit(part)
    ToastUtil.show(text)
  }

  /** The project's own, then each QR code. */
  private get allPictures() {
    // The upload relies on this order: position 0 is the project's own set, position 1 the first
    // QR code.
    return [this.pictures, ...this.contacts.filter(({ type }) => type === 'qrcode').map(({ pictures }) => pictures)]
  }

  /** Sends one picture after the other. When some don't arrive, the merchant reads which, and nothing else is sent. */
  private async upload() {
    for (const [index, pictures] of this.allPictures.entries()) {
      try {
        await pictures.upload()
      } catch (error) {
        // Only failed pictures get a message that names them; a Stopped, or an error without a
        // failed picture, passes unchanged.
        if (error instanceof Stopped || !pictures.failed.length) throw error
        this.refused.emit(this.contacts.find(contact => contact.pictures === pictures)?.key ?? 'pictures')
        // Places count from 1: when the second of two pictures fails, the text starts with 第2张图片.
        // For a QR code the position of its set already is the number.
        const places = pictures.failed.map(file => pictures.list.indexOf(file) + 1).join('、')
        throw new ApiException(0, `第${index ? `${index}个二维码` : `${places}张图片`}上传失败，${messageOf(error, '请重试')}`)
      }
    }
  }

  /**
   * Serves both as the body that is sent and as the basis for noticing changes. It has to be read
   * again after the upload, since picture addresses go into imageUrls and into the value of a QR
   * code. An age that isn't set becomes an empty string, a missing gender 'any'.
   */
  private get written() {
    const { title, description, categoryId, ageMin, ageMax, gender, redirectMethod, pictures, selectedTagIds, regions, contacts } = this
    return {
      title: title.trim(), description: description.trim(), projectCategory: categoryId, pricePoints: null,
      ageMin: String(ageMin ?? ''), ageMax: String(ageMax ?? ''), genderRequirement: gender ?? 'any', address: '', applyRedirectMethod: redirectMethod,
      imageUrls: pictures.addresses, tagIds: selectedTagIds.map(idValue), regions, contacts: contacts.map(({ sent }) => sent),
    }
  }

  private async send() {
    const { projectId, written } = this
    const { title } = written
    try {
      if (projectId) await answered(ApiClient.merchant.put('/merchant/project', { body: { id: projectId, ...written } }))
      else await this.publishing.do({ title }, () => ApiClient.merchant.post('/merchant/project', { body: written }))
    } catch (error) {
      if (error instanceof Unsettled) this.own(() => published.emit())                // the merchant returns to lists that may not have it yet
      throw error
    }
  }

  /** Whether to publish another project like one whose answer got lost is up to the merchant. */
  private async isWanted(isStillHere: () => boolean): Promise<boolean> {
    const last = await this.publishing.clearUp()
    const isPublished = last?.isDone && last.isFresh
    if (isPublished) this.publishedTitle = last.about.title
    // A publication that has just been discovered is asked about whatever the title is by now;
    // later the question returns only for the same title. The initial empty title matches nothing,
    // because fault has already turned away a blank one.
    if (!isPublished && this.publishedTitle !== this.title.trim()) return true
    const content = `你已有项目“${truncateWithEllipsis(this.publishedTitle)}”，可能就是刚才提交的。`
    if (!isStillHere()) throw new Stopped(`发布失败：${content}`)          // nobody can be asked
    const wantsToLook = await showConfirmDialog(`${this.kindWord}可能已发布成功`, content, '查看项目', { cancelText: '再发布一个' })
    if (wantsToLook) this.showProjects()
    // Only 再发布一个 gives false. Dismissing the dialog gives undefined, and then nothing is
    // published.
    return wantsToLook === false
  }

  private async fetchProfile() {
    try {
      this.profile = UserInfo.fromJson(await ApiClient.merchant.get('/merchant/auth/userinfo'))
    } catch (error) {
      log('[Publish] fetchProfile error:', error)
    }
  }

  /** People trust a publisher with a name and a face. Answers whether to publish now. */
  private async confirmProfileBeforePublish(): Promise<boolean> {
    const { profile } = this
    // A profile that hasn't arrived doesn't hold up publishing. Otherwise both a name and an
    // avatar are needed, and the username stands in for a nickname that is null or undefined.
    if (!profile || (profile.nickname ?? profile.username) && profile.avatar) return true
    const content = '建议完善昵称和头像，提升合作可信度。也可先发布，稍后在「我的-编辑资料」中完善。'
    // Dismissing the dialog counts like 先发布, unless the form has been closed in the meantime.
    if (!await showConfirmDialog('完善个人资料', content, '立即完善', { cancelText: '先发布' })) return !this.closed
    void stack.open('/merchant/profile').result.then(this.fetchProfile)
    return false
  }

  private showProjects() {
    // Everything above the bottom layer goes, the form included, before the main page changes its
    // tab.
    stack.take(stack.layers.slice(1))
    locator.find(MerchantMainController)?.show('projects')
  }
}
