import { ElemType, ImageType, type Content, type ImMessage, type ImVideo } from '../sdks/im'
import type { ImPhone, Size } from './im-phone'

/** What a message says or shows. */
export type Body = Pick<ImMessage, 'elemType' | 'text' | 'custom' | 'image' | 'video'>

const GONE = '6017|文件不存在，请重新选择'
const NO_PICTURE = '6017|图片无法识别，请换一张'

export const pictureAt = (url: string, { width, height }: Size, localPath = ''): Body => ({
  elemType: ElemType.image,
  image: { localPath, imageList: [ImageType.whole, ImageType.thumbnail].map(type => ({ type, url, width, height })) },
})

/** The files of own messages, on this phone and in the cloud. */
export class ImMedia {
  /** By message. */
  private readonly paths = new Map<string, Body>()
  /** By path. One that failed is tried again. */
  private readonly addresses = new Map<string, Promise<string>>()

  constructor(private readonly phone: ImPhone) {}

  /** Shown from this phone's files until it has been sent. Throws when one is gone or no picture. */
  async compose(content: Content): Promise<Body> {
    if ('text' in content) return { elemType: ElemType.text, text: content.text }
    if ('custom' in content) return { elemType: ElemType.custom, custom: content.custom }
    return 'imagePath' in content ? this.picture(content.imagePath) : this.video(content.videoPath, content.coverPath)
  }

  private async picture(path: string) {
    await this.read(path)
    const size = await this.phone.pictureSize(path)
    if (!size.width) throw new Error(NO_PICTURE)
    return pictureAt(path, size, path)
  }

  private async video(path: string, coverPath: string): Promise<Body> {
    await this.read(path)
    const [duration, { width, height }] = await Promise.all([this.phone.videoLength(path), this.phone.pictureSize(coverPath)])
    return {
      elemType: ElemType.video,
      video: { url: path, localPath: path, coverUrl: coverPath, coverPath, coverWidth: width, coverHeight: height, duration: Math.round(duration) },
    }
  }

  /** With addresses in place of this phone's paths. */
  async upload({ msgID, elemType, text, custom, image, video }: ImMessage): Promise<Body> {
    if (image || video) this.paths.set(msgID, { elemType, image, video })
    if (image) {
      const url = await this.addressOf(image.localPath)
      image = { localPath: '', imageList: image.imageList.map(one => ({ ...one, url })) }
    }
    if (video) {
      const [url, coverUrl] = await Promise.all([this.addressOf(video.localPath), video.coverPath && this.addressOf(video.coverPath)])
      video = { ...video, url, coverUrl, localPath: '', coverPath: '' }
    }
    return { elemType, text, custom, image, video }
  }

  /** Adds the files from which a message of this run was sent. */
  addPaths({ msgID, image, video }: ImMessage) {
    const body = this.paths.get(msgID)
    if (image && body?.image) image.localPath = body.image.localPath
    if (video && body?.video) Object.assign(video, { localPath: body.video.localPath, coverPath: body.video.coverPath } satisfies Partial<ImVideo>)
  }

  private addressOf(path: string) {
    const address = this.addresses.get(path) ?? this.read(path).then(file => this.phone.upload(file))
    this.addresses.set(path, address)
    address.catch(() => this.addresses.delete(path))
    return address
  }

  private async read(path: string) {
    const file = await this.phone.files.read(path)
    if (!file) throw new Error(GONE)
    return file
  }
}
