/*
 * Builds the one IM client of the browser phone: it talks over the sandbox's line, keeps its data
 * in the browser's store and files, and measures media with DOM elements.
 */
import { browserFiles } from '../files/files'
import { browserStore } from '../files/store'
import { ImClient } from './im-client'
import { uploadTo } from './im-phone'
import { sandbox } from './sandbox-line'

export const im = new ImClient(sandbox, {
  store: browserStore,
  files: browserFiles,
  upload: file => uploadTo('/sandbox', file),

  async pictureSize(path) {
    const picture = new Image()
    // An error resolves too, so the wait ends for a broken picture as well, whose natural sizes
    // are then 0.
    await new Promise(resolve => Object.assign(picture, { onload: resolve, onerror: resolve, src: path }))
    return { width: picture.naturalWidth, height: picture.naturalHeight }
  },

  videoLength(path) {
    const video = document.createElement('video')
    video.preload = 'metadata'
    video.src = path
    return new Promise(resolve => {
      // The duration can be NaN or Infinity, as with a live stream; both become 0.
      video.onloadedmetadata = () => resolve(Number.isFinite(video.duration) ? video.duration : 0)
      video.onerror = () => resolve(0)
    })
  },
})
