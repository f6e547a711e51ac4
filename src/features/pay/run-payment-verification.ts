import { ToastUtil } from '@/core/ui/notes/toast-util'
import type { ProjectCard } from '@/features/projects/project-card'

/** The fee that some projects ask for before an application. Answers whether it is paid; no way to pay is offered yet. */
export async function runPaymentVerification(_project: ProjectCard): Promise<boolean> {
  ToastUtil.show('无法获得支付校验')
  return false
}
