/*
 * Keeps what a person is filling in about themselves apart from what the account service knows,
 * and joins the two. Single fields are read as `changes` laid over the known profile. The two
 * lists are copies that are merged whenever the known profile changes. `save` checks the fields,
 * uploads the QR codes, waits for the profile, and only then puts together what saveProfile sends.
 * A new avatar goes its own way and is saved at once.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack, type Layer } from '@/core/stack'
import { guardForm } from '@/core/ui/forms/guard-form'
import { pickDate } from '@/core/ui/forms/pick-date'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { FormPictures } from '@/features/media/form-pictures'
import { AuthService } from '@/services/account/auth-service'
import { markPerson } from '@/services/account/presence'
import { askForText } from './ask-for-text'
import { pickAvatar, saveAvatar } from './avatar'
import PreferenceSheet from './PreferenceSheet.vue'
import { saveProfile } from './save-profile'

export const MOST = 8
/**
 * Stands in where the profile tells no sex, so the check in `save` asks for one just when the
 * value is 0.
 */
const WOMAN = 2
/**
 * In 2030, for instance, the picker would reach from 1950 to 2014 and start at 2010 when no year
 * is known.
 */
const OLDEST = 1950
const YOUNGEST_AGE = 16
const FIRST_SHOWN_AGE = 20

/** What is filled in field by field. */
interface Details {
  name: string
  sex: number
  birthDate: string
  identityTag: string
}

/**
 * What the person tells of themselves, on the edit page and in the completion sheet.
 * What they have changed here stands over what is known of them, however late that arrives.
 */
export class ProfileController extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly isSamePerson = markPerson()
  private changes: Partial<Details> = {}
  private layer?: Layer
  /**
   * Set only after a fetch has succeeded, so a failed one is tried again by the next `load`.
   */
  private isLoaded = false
  /** While it is uploaded. */
  private newAvatar = ''
  identityTypes: readonly string[] = []
  wechatIds: readonly string[] = []
  readonly qrCodes = this.part(new FormPictures())

  override onInit(_args: unknown, layer?: Layer) {
    this.layer = layer
    if (layer) guardForm(this, layer)
    // The immediate run fills the lists from what is already known. Running in sync matters to
    // `save`, which reads the lists right after `load` and must find them merged.
    this.watch(() => this.auth.userInfo, (now, before) => {
      this.wechatIds = merge(this.wechatIds, entriesOf(before?.wechatId), entriesOf(now?.wechatId))
      const codes = entriesOf(now?.wechatQrCodes)
      this.qrCodes.show(codes, merge(this.qrCodes.list, entriesOf(before?.wechatQrCodes), codes))
    }, { immediate: true, flush: 'sync' })
    // A failure here is only logged, since `save` loads again and reports it then.
    this.load().catch((error: unknown) => log('[Profile] fetchProfile error:', error))
    void this.fetchIdentityTypes()
  }

  private get known(): Details {
    const { userInfo } = this.auth
    return { name: userInfo?.name ?? '', sex: userInfo?.sex ?? WOMAN, birthDate: userInfo?.birthDate ?? '', identityTag: userInfo?.identityTag ?? '' }
  }

  get details(): Details {
    return { ...this.known, ...this.changes }
  }

  get isWritten() {
    const { wechatId, wechatQrCodes } = this.auth.userInfo ?? {}
    const asKnown = [this.known, entriesOf(wechatId), entriesOf(wechatQrCodes)]
    // Text is compared, so order counts. `details` spreads the known fields first, which keeps
    // their keys in the same order whatever was changed, and a value typed back to the known one
    // is no change. An id removed and added again moves to the end and may count as one.
    return JSON.stringify([this.details, this.wechatIds, this.qrCodes.list]) !== JSON.stringify(asKnown)
  }

  get avatar() {
    return this.newAvatar || this.auth.userInfo?.avatar
  }

  get phone() {
    return this.auth.userInfo?.phone
  }

  change(changes: Partial<Details>) {
    this.changes = { ...this.changes, ...changes }
  }

  /** Saving waits for it, or what another phone has told meanwhile would be lost. */
  private load = shareRunning(async () => {
    if (!this.isLoaded) await this.auth.fetchUserInfo()
    this.isLoaded = true
  })

  private async fetchIdentityTypes() {
    try {
      const reply = await ApiClient.user.get('/app/user/identity/types')
      const types = Array.isArray(reply) ? reply.filter(type => typeof type === 'string') : []
      // Joined with the present list, because pickPreference may have put a tag of the person's
      // own there while the request ran.
      this.identityTypes = [...new Set([...this.identityTypes, ...types])]
    } catch (error) {
      log('[Profile] fetchIdentityTypes error:', error)
    }
  }

  changeAvatar = async () => {
    this.newAvatar = await pickAvatar() ?? ''
    if (this.newAvatar) await this.attempt('头像上传失败', () => saveAvatar(this.isSamePerson, this.newAvatar))
    // Cleared after success and failure alike: `avatar` then shows the account's picture, which is
    // the new one if saving worked and the former one if not.
    this.newAvatar = ''
  }

  pickYear = async () => {
    const thisYear = new Date().getFullYear()
    // Whatever follows the year is cut off for the picker: `2001-05` opens it at 2001.
    const birthDate = await pickDate({
      title: '选择年份', yearOnly: true, from: new Date(OLDEST, 0), to: new Date(thisYear - YOUNGEST_AGE, 0),
      chosen: /^\d{4}/.exec(this.details.birthDate)?.[0] ?? String(thisYear - FIRST_SHOWN_AGE),
    })
    if (birthDate) this.change({ birthDate })
  }

  pickPreference = async () => {
    if (!this.identityTypes.length) void this.fetchIdentityTypes()
    const identityTag = await stack.show<string>('sheet', PreferenceSheet, { profile: this }).result
    if (!identityTag) return
    if (!this.identityTypes.includes(identityTag)) this.identityTypes = [identityTag, ...this.identityTypes]
    this.change({ identityTag })
  }

  /** A comma separates ids where they are kept, so it does here. */
  addWechatId = async () => {
    const typed = await askForText('添加微信号', '请输入微信号', true) ?? ''
    for (const id of typed.split(/[,，]/).map(part => part.trim()).filter(Boolean)) {
      // Checked before each id, so those that still fit are added; a duplicate is only reported
      // and the loop goes on.
      if (this.wechatIds.length >= MOST) return ToastUtil.show(`最多添加${MOST}个微信号`)
      if (this.wechatIds.includes(id)) ToastUtil.show('该微信号已添加')
      else this.wechatIds = [...this.wechatIds, id]
    }
  }

  removeWechatId(id: string) {
    this.wechatIds = this.wechatIds.filter(other => other !== id)
  }

  changeQrCodes(codes: readonly string[]) {
    if (codes.length > this.qrCodes.list.length) ToastUtil.success('二维码已添加')
    this.qrCodes.list = codes
  }

  /** Closes the layer that it was asked on, with true, once all is saved. */
  save = async () => {
    const { name, sex, birthDate } = this.details
    const missing = !name.trim() ? '请输入姓名' : !sex ? '请选择性别' : !birthDate && '请选择年份'
    if (missing) return ToastUtil.show(missing)
    const saved = await this.attempt('保存失败，请稍后重试', async () => {
      // Uploading comes before the lists are joined, as the list has to hold the uploaded
      // addresses by then instead of local paths.
      await this.qrCodes.upload()
      await this.load()
      const { nickname, avatar, unread } = this.auth.userInfo!
      const wechat = { wechatId: this.wechatIds.join(), wechatQrCodes: this.qrCodes.list.join() }
      const all = { ...this.details, name: name.trim(), nickname: nickname ?? '', avatar: avatar ?? '', ...wechat }
      // What nobody here could read stays as it is, unless it was filled in anew.
      const filledIn: Record<string, unknown> = { ...this.changes, ...wechat }
      // With `sex` unread and only the name changed, the default 2 is left out; once the person
      // picks 1, it is sent. An emptied WeChat list counts as not filled in, so an unread one
      // stays.
      const said = Object.entries(all).filter(([key]) => !unread.includes(key) || filledIn[key])
      await saveProfile(this.isSamePerson, Object.fromEntries(said))
    })
    if (!saved) return
    ToastUtil.success('保存成功')
    this.layer?.close(true)
  }
}

/**
 * Splitting an empty text would give one empty entry; the filter makes it an empty list.
 */
const entriesOf = (text: string | null | undefined) => (text ?? '').split(',').filter(Boolean)

/** A list that has changed at the back end while the person was changing it here: what they have added stays, and what they have removed is gone. */
function merge(mine: readonly string[], before: readonly string[], now: readonly string[]) {
  // Mine `a,x`, before `a,b`, now `b,c` gives `c,x`: `b` was removed here, `c` is new there, `a`
  // was removed there and `x` was added here. An entry added on both sides appears once.
  const kept = now.filter(entry => mine.includes(entry) || !before.includes(entry))
  return [...kept, ...mine.filter(entry => !before.includes(entry) && !now.includes(entry))]
}
