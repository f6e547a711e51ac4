import { locator } from '@/core/locator'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import { ImTexts } from '@/services/config/im-texts'
import { PayService } from './pay-service'

/** The WeChat mini program in which people add a publisher by the code on their picture. */
function configured() {
  const { miniProgramAppid: id, miniProgramDisQrCodePath: path } = locator.find(ImTexts)?.texts ?? {}
  return id && path ? { id, path } : undefined
}

export const hasMiniProgramQrConfig = () => Boolean(configured())

/** Answers whether WeChat has opened it. */
export async function openMiniProgram(qrCodeUrl = ''): Promise<boolean> {
  const program = configured()
  if (!program) return false
  try {
    await locator.put(PayService).registerWechatFromConfig()
    return await platform.wechat.openMiniProgram(program.id, program.path + (qrCodeUrl && `?qrcodeUrl=${encodeURIComponent(qrCodeUrl)}`))
  } catch (error) {
    log('[MiniProgram]', error)
    return false
  }
}
