import { Emitter } from '@/core/emitter'

/** A recharge has been paid: the merchant has more than the open pages show. */
export const recharged = new Emitter()
