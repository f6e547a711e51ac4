/*
 * Fetches the wording of the chat pages when the controller becomes ready and keeps it in memory
 * as a record of five strings. Until the reply is there, and after a failure, texts stays
 * undefined, so readers must cope with its absence.
 */
import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject } from '@/core/net/json-object'
import { log } from '@/core/utils/log'

/** Texts of the chat pages that the back end words. */
export type ImTxtConfig = ReturnType<typeof read>

function read(json: unknown) {
  const from = new JsonObject(json, true)
  const text = (key: string) => from.text(key) ?? ''
  return {
    mchDisTitle: text('mchDisTitle'),
    mchDisTxt: text('mchDisTxt'),
    imWarmReminder: text('imWarmReminder'),
    miniProgramDisQrCodePath: text('miniProgramDisQrCodePath'),
    miniProgramAppid: text('miniProgramAppid'),
  }
}

/** Fetches them once, for both sides of the app. */
export class ImTexts extends Controller {
  texts?: ImTxtConfig

  override onReady() {
    void this.fetchImTxtConfig()
  }

  private async fetchImTxtConfig() {
    try {
      const reply = await ApiClient.user.get('/app/config/im-txt-config')
      // Anything but an object, such as null or an HTML page, is passed over without a log entry.
      if (isObject(reply)) this.texts = read(reply)
    } catch (error) {
      log('[ImTexts] fetchImTxtConfig error:', error)
    }
  }
}
