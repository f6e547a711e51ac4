/*
 * Shows why a deletion failed, in a dialog that a tap outside does not close.
 */
import { stack } from '@/core/stack'
import DeactivateFailedDialog from './DeactivateFailedDialog.vue'

export const showDeactivateFailedDialog = (message: string) =>
  void stack.show('dialog', DeactivateFailedDialog, { message }, { closesOutside: false })
