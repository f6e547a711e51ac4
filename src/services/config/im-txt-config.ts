/*
 * Turns a JSON reply into five strings for the chat pages; type and reader share one name and so
 * one import.
 */
import { JsonObject } from '@/core/net/json-object'

/** Texts of the chat pages that the back end words. */
export interface ImTxtConfig {
  mchDisTitle: string
  mchDisTxt: string
  imWarmReminder: string
  miniProgramDisQrCodePath: string
  miniProgramAppid: string
}

export const ImTxtConfig = {
  fromJson(json: unknown): ImTxtConfig {
    const from = new JsonObject(json)
    // An absent text becomes '', so readers need no null check.
    const text = (key: string) => from.text(key) ?? ''
    return {
      mchDisTitle: text('mchDisTitle'),
      mchDisTxt: text('mchDisTxt'),
      imWarmReminder: text('imWarmReminder'),
      miniProgramDisQrCodePath: text('miniProgramDisQrCodePath'),
      miniProgramAppid: text('miniProgramAppid'),
    }
  },
}
