import { Completer } from '@/core/completer'
import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ApiException } from '@/core/net/api-exception'
import { isObject, textOf } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { AuthService } from '@/services/account/auth-service'
import { isCustomerServiceId } from '@/services/account/im-id'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { getVenderAid } from '@/services/device/device-ids'

/** A project that the service recommends by itself, as the back end sends it: it is stored and passed on whole. */
export interface PushCard extends Record<string, unknown> {
  message: Record<string, unknown>
}

const ENOUGH = [7001, 7002, 7003]
const LONGEST_TIMER = 2 ** 31 - 1

/** Asks the back end for push cards, until something says stop; then never again in this run. */
export class PushCardPoller extends Controller {
  private readonly auth = locator.get(AuthService)
  private started = false
  private stopped = false
  private stopTimer?: () => void
  readonly pushCards = new Emitter<PushCard>()
  /** What keeps the cards loads after the first screen. One that was fetched before would be lost. */
  readonly hasKeeper = new Completer<void>()

  override onInit() {
    this.on(this.auth.loggedOut, () => this.stopPushPolling())
    this.on(this.auth.identityChanged, identity => {
      if (identity === 'merchant') this.stopPushPolling()
    })
  }

  /** Guests get cards from the start, users once the home tab forces it, and nobody right after a logout. */
  checkStartPush({ force = false } = {}) {
    if (stack.page?.args.fromLogout === true) return
    if (force || !this.auth.isLoggedIn) this.startPushPolling()
  }

  stopPushPolling() {
    this.stopped = true
    this.stopTimer?.()
  }

  private startPushPolling() {
    const { pushSwitch, startPushFrequency, pushFrequency } = locator.get(DeviceConfigService).config ?? {}
    if (this.started || this.stopped || pushSwitch !== 1) return
    this.started = true
    this.stopTimer = this.after(milliseconds(startPushFrequency), async () => {
      await this.hasKeeper.promise
      await this.fetchPush()
      const gap = milliseconds(pushFrequency)
      if (gap && !this.stopped) this.stopTimer = this.every(gap, () => void this.fetchPush())
    })
  }

  private async fetchPush() {
    if (this.stopped) return
    try {
      const card = await ApiClient.user.post('/app/push/get', { body: { deviceId: await getVenderAid() } })
      if (!this.stopped && isPushCard(card) && !isCustomerServiceId(textOf(card.userId ?? ''))) this.pushCards.emit(card)
    } catch (error) {
      if (error instanceof ApiException && ENOUGH.includes(error.code)) this.stopPushPolling()
    }
  }
}

export const isPushCard = (reply: unknown): reply is PushCard => isObject(reply) && isObject(reply.message)
const milliseconds = (seconds: number | null | undefined) => Math.min(Math.max(0, seconds ?? 0) * 1000, LONGEST_TIMER)
