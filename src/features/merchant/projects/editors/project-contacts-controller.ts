import { ToastUtil } from '@/core/ui/notes/toast-util'
import { PHONE_LENGTH, readContactMethods, type ContactMethodEntry, type ContactType } from '../contact-method'
import { Draft } from './draft'
import { ProjectEntriesController } from './project-entries-controller'

/** The ways to reach the publisher of one project. */
export class ProjectContactsController extends ProjectEntriesController<ContactMethodEntry, ContactType> {
  protected readonly names = { all: 'contacts', one: 'contact', title: '联系方式' }
  /** How switches stand that the back end doesn't know yet. */
  private switched: Readonly<Record<string, boolean>> = {}

  protected read = readContactMethods
  protected keyOf = ({ key }: ContactMethodEntry) => key
  protected bodyOf = ({ type, value, remark, enabled }: Omit<ContactMethodEntry, 'key'>) =>
    ({ contactType: type, contactValue: value, remark, enabled: Number(enabled) })

  get contacts(): readonly ContactMethodEntry[] {
    return this.entries.map(contact => ({ ...contact, enabled: this.switched[contact.key] ?? contact.enabled }))
  }

  startAdding = (type: ContactType) => this.write(new Draft(type))

  startEditing = ({ key, type, value, remark }: ContactMethodEntry) =>
    this.write(new Draft(type, { key, remark, ...type === 'qrcode' ? { picture: value } : { text: value } }))

  /** A contact that stands may lose its value, but never the picture that is its QR code. */
  save = async (draft: Draft<ContactType>) => {
    const { key, type } = draft
    const text = draft.text.trim()
    if (type === 'phone' && !text) return ToastUtil.show('请输入手机号')
    if (type === 'phone' && (text.length > PHONE_LENGTH || /\D/.test(text))) return ToastUtil.show('请输入正确的手机号')
    if (draft.isEmpty && (!key || type === 'qrcode')) return ToastUtil.show('联系方式不能为空')

    const written = () => ({ value: draft.content, remark: draft.remark.trim() })
    const isSaved = await draft.save(key ? '修改失败，请重试' : '添加失败，请重试', async () => {
      if (key) await this.update(key, contact => ({ ...contact, ...written() }))
      else await this.add(this.bodyOf({ type, ...written(), enabled: true }))
      ToastUtil.success(key ? '修改成功' : '添加成功')
    })
    if (isSaved) this.cancel(draft)
  }

  /** The switch moves at once. Each request says how it stands by then, so quick taps end as they look. */
  switchContact = async ({ key }: ContactMethodEntry, on: boolean) => {
    this.switched = { ...this.switched, [key]: on }
    const isDone = await this.change('操作失败，请重试', () => this.update(key, contact => {
      const enabled = this.switched[key] ?? contact.enabled
      return enabled === contact.enabled ? contact : { ...contact, enabled }
    }))
    if (isDone && this.switched[key] !== on) return                // a later tap is on its way
    const { [key]: _, ...others } = this.switched
    this.switched = others
  }
}
