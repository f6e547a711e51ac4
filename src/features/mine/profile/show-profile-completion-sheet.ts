import { ToastUtil } from '@/core/ui/notes/toast-util'

/** Asks for what a project wants to know of its applicants. Answers whether it is there now; it cannot be filled in yet. */
export async function showProfileCompletionSheet(): Promise<boolean> {
  ToastUtil.show('请先完善个人资料：姓名、性别和出生日期')
  return false
}
