import type { Layer } from '../../stack'
import { showConfirmDialog } from '../layers/confirm-dialog'

interface Form {
  /** Something stands in it that was written here and would be lost. */
  readonly isWritten: boolean
  /** It is being sent, which comes to its end without the page. */
  readonly busy: boolean
}

const open = new Set<Form>()

const wouldBeLost = ({ busy, isWritten }: Form) => !busy && isWritten
const isGivenUp = async () =>
  await showConfirmDialog('放弃已填写的内容？', '离开后，没有提交的内容不会保留', '继续填写', { cancelText: '放弃' }) === false

/** Asks whoever goes back before what they have written is lost. */
export function guardForm(form: Form, layer: Layer) {
  open.add(form)
  void layer.result.then(() => open.delete(form))
  layer.guard(() => {
    if (!wouldBeLost(form)) return true
    void isGivenUp().then(leaves => leaves && layer.close())
    return false
  })
}

/** Asks the same before all pages make room, as for the other side of the app. Answers whether they may. */
export const mayLeaveForms = async () => ![...open].some(wouldBeLost) || isGivenUp()
