import { stack } from '../../stack'
import NoticeDialog from './NoticeDialog.vue'

/** Tells what there is nothing to decide about. */
export const showNoticeDialog = (title: string, content: string, button = '我知道了') =>
  void stack.show('dialog', NoticeDialog, { title, content, button }, { closesOutside: false })
