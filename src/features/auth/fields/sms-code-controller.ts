import { Controller } from '@/core/controller'
import { ToastUtil } from '@/core/ui/notes/toast-util'

const CODE_GAP = 60

/** A form that sends a code to a phone: one request at a time, and a minute between two codes. */
export abstract class SmsCodeController extends Controller {
  phone = ''
  code = ''
  /** Seconds until another code can be sent. */
  countdown = 0
  private stopCountdown = () => {}

  protected readonly codeFailure: string = '发送验证码失败，请稍后重试'
  /** Says what is wrong with the number. */
  protected abstract checkPhone(phone: string): boolean
  protected abstract requestCode(): Promise<unknown>

  async sendSmsCode() {
    if (this.countdown > 0 || this.busy || !this.checkPhone(this.phone)) return
    await this.attempt(this.codeFailure, async () => {
      await this.requestCode()
      this.startCountdown()
      ToastUtil.show('验证码已发送')
    })
  }

  private startCountdown() {
    this.stopCountdown = this.countDown(CODE_GAP, 1000, left => { this.countdown = left })
  }

  protected resetCountdown() {
    this.stopCountdown()
    this.countdown = 0
  }
}
