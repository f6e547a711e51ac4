import { stack } from '../../stack'
import ConfirmDialog from './ConfirmDialog.vue'

interface Choices {
  cancelText?: string
  /** Stands small under the content. */
  note?: string
  onConfirm?: () => void
  onCancel?: () => void
}

/** Answers true or false by the button, and nothing when the dialog was left with the back key. */
export async function showConfirmDialog(title: string, content: string, confirmText: string, { cancelText, note, onConfirm, onCancel }: Choices = {}) {
  const dialog = stack.show<boolean>('dialog', ConfirmDialog, { title, content, confirmText, cancelText, note }, { closesOutside: false })
  const answer = await dialog.result
  if (answer === true) onConfirm?.()
  if (answer === false) onCancel?.()
  return answer
}
