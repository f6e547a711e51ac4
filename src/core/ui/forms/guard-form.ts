import { stack, type Layer } from '../../stack'
import { showConfirmDialog } from '../layers/confirm-dialog'

interface Form {
  /** Something stands in it that was written here and would be lost. */
  readonly isWritten: boolean
  /** It is being sent, which comes to its end without the page, or asks something before that. */
  readonly busy: boolean
}

const open = new Map<Form, Layer>()

const isAsking = (layer: Layer) => stack.layers[stack.layers.indexOf(layer) + 1]?.kind === 'dialog'
const wouldBeLost = ({ busy, isWritten }: Form, layer: Layer) => isWritten && (!busy || isAsking(layer))
const isGivenUp = async () =>
  await showConfirmDialog('放弃已填写的内容？', '离开后，没有提交的内容不会保留', '继续填写', { cancelText: '放弃' }) === false

/** Asks whoever goes back before what they have written is lost. */
export function guardForm(form: Form, layer: Layer) {
  open.set(form, layer)
  void layer.result.then(() => open.delete(form))
  layer.guard(() => {
    if (!wouldBeLost(form, layer)) return true
    void isGivenUp().then(leaves => leaves && layer.close())
    return false
  })
}

/** Asks the same before all pages make room, as for the other side of the app. Answers whether they may. */
export const mayLeaveForms = async () => ![...open].some(([form, layer]) => wouldBeLost(form, layer)) || isGivenUp()
