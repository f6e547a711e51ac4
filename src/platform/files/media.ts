import { browserFiles, handOut, type LocalFile } from './files'
import { withoutPlace } from './place'

/**
 * Pictures and videos. Where a file is the answer, nothing means that the person left, or that it cannot be read.
 * What was picked doesn't tell where it was taken, because much of it leaves the phone.
 */
export interface Media {
  pickImage(from: 'gallery' | 'camera'): Promise<LocalFile | undefined>
  pickVideo(): Promise<LocalFile | undefined>
  /** Puts a copy in the picture's place, at a `quality` from 0 to 1, upright and without what the camera has noted in it. Takes seconds for a large photo. One that is animated or can't be read stays as it is. */
  lighten(picture: LocalFile, quality: number): Promise<LocalFile>
  /** A WebP copy that keeps at least about 1920 × 1080. */
  compress(path: string): Promise<LocalFile | undefined>
  /** Lets the person cut a piece out of the picture. */
  crop(path: string): Promise<LocalFile | undefined>
  videoThumbnail(path: string): Promise<LocalFile | undefined>
  /** Answers whether the file has reached the phone's gallery. Throws when it is neither a picture nor a video. */
  saveToGallery(path: string): Promise<boolean>
}

const LONG_SIDE = 1920
const SHORT_SIDE = 1080
/** WebP has no more pixels in a row; the browser would cut the rest off. */
const WEBP_SIDE = 16_383
/** Some phones draw on no larger canvas. */
const CANVAS_PIXELS = 4096 * 4096
const THUMBNAIL_WIDTH = 320

export const browserMedia: Media = {
  pickImage: from => pick('image/*', from === 'camera'),
  pickVideo: () => pick('video/*'),

  async lighten(file, quality) {
    const content = await browserFiles.read(file.path)
    const picture = content && !await isAnimated(content) && await load(file.path)
    if (!picture) return file                            // whoever gets it can't read it either, and says so
    const { naturalWidth: width, naturalHeight: height } = picture
    const scale = Math.min(1, Math.sqrt(CANVAS_PIXELS / (width * height)), WEBP_SIDE / Math.max(width, height))
    const copy = await draw(picture, width * scale, height * scale, { type: 'image/webp', quality }, `${file.name.replace(/\.\w+$/, '')}.webp`)
    if (!copy) return file
    await browserFiles.remove(file.path)
    return copy
  },

  async compress(path) {
    const file = await browserFiles.read(path)
    if (!file || await isAnimated(file)) return undefined           // a copy would stand still
    const picture = await load(path)
    if (!picture) return undefined
    const { naturalWidth: width, naturalHeight: height } = picture
    const [long, short] = [Math.max(width, height), Math.min(width, height)]
    const scale = Math.min(1, Math.max(LONG_SIDE / long, SHORT_SIDE / short), WEBP_SIDE / long)
    return draw(picture, width * scale, height * scale, { type: 'image/webp', quality: 0.85 }, `compress_${Date.now()}.webp`)
  },

  async crop(path) {
    const [{ showAbove }, { default: CropView }] = await Promise.all([import('../above-app'), import('./CropView.vue')])
    const piece = await showAbove<Blob>(CropView, { path }).answer
    return piece && browserFiles.keep(piece, `crop_${Date.now()}.jpg`)
  },

  async videoThumbnail(path) {
    const video = document.createElement('video')
    video.muted = true
    video.preload = 'auto'
    video.src = path
    video.currentTime = 1
    const drawn = new Promise(resolve => video.requestVideoFrameCallback(resolve))
    const seen = await new Promise<boolean>(resolve => {
      video.onseeked = () => resolve(true)
      video.onerror = () => resolve(false)
    })
    const { videoWidth: width, videoHeight: height } = video
    if (!seen || !width) return undefined
    await drawn                                          // on a busy phone the picture comes after the seek, and would be black
    const scale = Math.min(1, THUMBNAIL_WIDTH / width)
    return draw(video, width * scale, height * scale, { type: 'image/jpeg', quality: 0.75 }, `thumbnail_${Date.now()}.jpg`)
  },

  /** A browser's gallery is its downloads; they add the ending that the type asks for. */
  async saveToGallery(path) {
    const file = await browserFiles.read(path)
    if (!file) return false
    const type = /^(image|video)\//.test(file.type) ? file.type : await typeByStart(file)
    if (!type) throw new Error('neither a picture nor a video')
    handOut(new File([file], file.name, { type }))
    return true
  },
}

const starts = {
  'image/jpeg': /^\xff\xd8\xff/,
  'image/png': /^.PNG/,
  'image/gif': /^GIF8/,
  'image/webp': /^RIFF.{4}WEBP/s,
  'video/mp4': /^.{4}ftyp/s,
}

/** The type of a file that came without one, told by its first bytes. */
async function typeByStart(file: Blob) {
  const start = await startOf(file, 12)
  return Object.entries(starts).find(([, pattern]) => pattern.test(start))?.[0]
}

/** Whether it is a GIF, or a WebP or PNG of several frames. */
async function isAnimated(picture: Blob) {
  return /^GIF8|^RIFF.{4}WEBP.*ANIM|^.PNG.*acTL/s.test(await startOf(picture, 65_536))
}

async function startOf(file: Blob, length: number) {
  return new TextDecoder('latin1').decode(await file.slice(0, length).arrayBuffer())
}

async function pick(accept: string, fromCamera = false) {
  if (navigator.userActivation?.isActive === false) return undefined              // nothing would open, nor ever be answered
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = accept
  if (fromCamera) input.capture = 'environment'
  return new Promise<LocalFile | undefined>(resolve => {
    input.onchange = () => {
      const file = input.files![0]!
      resolve(withoutPlace(file).then(content => browserFiles.keep(content, file.name), () => undefined))
    }
    input.oncancel = () => resolve(undefined)
    input.click()
  })
}

/** An element, not a bitmap: the browser then decodes a large photo at the size at which it is drawn, in a sixth of the memory. */
async function load(path: string) {
  const picture = new Image()
  const loaded = new Promise<boolean>(resolve => {
    picture.onload = () => resolve(true)
    picture.onerror = () => resolve(false)
  })
  picture.src = path
  return await loaded ? picture : undefined
}

async function draw(source: CanvasImageSource, width: number, height: number, format: ImageEncodeOptions, name: string) {
  const canvas = new OffscreenCanvas(Math.round(width), Math.round(height))
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(source, 0, 0, canvas.width, canvas.height)
  const encode = (type = format.type) => canvas.convertToBlob({ ...format, type }).catch(() => undefined)
  const content = await encode()
  if (!content || content.type === format.type) return content && browserFiles.keep(content, name)
  // iPhones write no WebP but a PNG, which is many times as large. A JPEG is never transparent.
  context.globalCompositeOperation = 'destination-over'
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  const photo = await encode('image/jpeg')
  return photo && browserFiles.keep(photo, name.replace(/\w+$/, 'jpg'))
}
