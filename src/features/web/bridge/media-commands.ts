/*
 * Saves pictures and videos to the album and shares pictures or web pages through WeChat, as a
 * page asks. A command reads its parameters first, then does the work, and reports trouble by
 * throwing a refusal that the controller turns into the reply. Both kinds of sharing register
 * WeChat before they send.
 */
import { locator } from '@/core/locator'
import { saveToAlbum } from '@/features/media/media-save-util'
import { PayService } from '@/features/pay/pay-service'
import { platform } from '@/platform'
import { fromBase64 } from '@/platform/files/bytes'
import type { WeChatScene } from '@/platform/sdks/wechat'
import { failureText, refuse, type Command, type Params } from './command'

/**
 * In pixels. The height follows the picture's proportions: 600 by 300 becomes 120 by 60.
 */
const THUMBNAIL_WIDTH = 120

/** Pictures and videos for the album and for WeChat. */
export const mediaCommands = {
  async saveImage(params) {
    const url = params.require('url', 'url is empty')
    if (!await saveToAlbum(platform.files.download(url, `IMG_${Date.now()}`))) refuse('save failed')
  },

  async saveVideo(params, page) {
    const url = params.require('videoUrl', 'videoUrl is empty')
    // Asked for before the download, so that a call without it leaves nothing in the album.
    const callback = params.require('callback')
    let saved
    try {
      saved = await saveToAlbum(platform.files.download(url, `video_${Date.now()}.mp4`))
    } catch (error) {
      // The page hears of a failure twice, through its callback and, by the rethrow, in the reply.
      page.invokeCallback(callback, { success: false, error: failureText(error) })
      throw error
    }
    page.invokeCallback(callback, { success: saved })
    if (!saved) refuse('save failed')
  },

  async saveLocalImage(params) {
    const image = pictureFrom(params, 'imageData')
    // Any type sends the picture to WeChat instead of the album.
    if (params.text('type')) return share(image, params)
    if (!await saveToAlbum(platform.files.keep(image, `IMG_${Date.now()}`))) refuse('save failed')
  },

  async shareToWechat(params) {
    const logo = pictureFrom(params, 'logo')
    const title = params.text('title')
    // A card needs a title; without one the logo itself is sent as a picture.
    if (!title) return share(logo, params)
    const pay = await registeredPayService()
    const page = { url: params.text('url'), title, description: params.text('content'), thumbnail: await makeShareThumbnail(logo) }
    if (!await pay.shareWebPageToWechat(page, sceneOf(params))) refuse('share failed')
  },
} satisfies Record<string, Command>

function pictureFrom(params: Params, key: string): Blob {
  // Tells a call without any data from one that lacks only this key.
  if (!params.given) refuse('params is required')
  const data = params.require(key)
  try {
    return new Blob([fromBase64(data)], { type: 'image/png' })
  } catch {
    refuse(`${key} base64 decode failed`)
  }
}

/**
 * Whatever isn't exactly timeline, an empty type included, goes to a chat.
 */
const sceneOf = (params: Params): WeChatScene => params.text('type') === 'timeline' ? 'timeline' : 'session'

async function registeredPayService() {
  const pay = locator.put(PayService)
  await pay.registerWechatFromConfig()
  return pay
}

async function share(image: Blob, params: Params) {
  const pay = await registeredPayService()
  if (!await pay.shareImageToWechat(image, sceneOf(params))) refuse('share failed')
}

/** Nothing when it is no picture. */
async function makeShareThumbnail(image: Blob): Promise<Blob | undefined> {
  try {
    const picture = await createImageBitmap(image, { resizeWidth: THUMBNAIL_WIDTH, resizeQuality: 'high' })
    const canvas = new OffscreenCanvas(picture.width, picture.height)
    canvas.getContext('2d')!.drawImage(picture, 0, 0)
    return await canvas.convertToBlob({ type: 'image/png' })
  } catch {
    // A logo that can't be drawn doesn't stop the share; the card goes without a thumbnail.
    return undefined
  }
}
