import type { Layer } from '../../stack'
import { showConfirmDialog } from '../layers/confirm-dialog'

interface Form {
  /** Something stands in it that was written here and would be lost. */
  readonly isWritten: boolean
  /** It is being sent, which comes to its end without the page. */
  readonly busy: boolean
}

/** Asks whoever goes back before what they have written is lost. */
export const guardForm = (form: Form, layer: Layer) => layer.guard(() => {
  if (form.busy || !form.isWritten) return true
  void showConfirmDialog('放弃已填写的内容？', '离开后，没有提交的内容不会保留', '继续填写', { cancelText: '放弃' }).then(stays => {
    if (stays === false) layer.close()
  })
  return false
})
