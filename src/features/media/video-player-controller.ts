import { Controller, type Args } from '@/core/controller'
import { formatDuration } from '@/core/utils/format-duration'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import { MediaSaveUtil } from './media-save-util'

const PATIENCE = 15_000
const CONTROLS_STAY = 3000
const PAGE_LEAVES = 1000
/** Seconds. At the very end the browser would stop the video, while the thumb may still come back. */
const SHORT_OF_END = 0.1

const events = ['loadedmetadata', 'durationchange', 'play', 'playing', 'pause', 'waiting', 'seeking', 'timeupdate', 'error']

export class VideoPlayerController extends Controller {
  readonly player = document.createElement('video')
  private remoteUrl = ''
  private localPath = ''
  controlsVisible = true
  initialised = false
  /** What the person reads when there is nothing to see. */
  failure = ''
  canRetry = false
  playing = false
  /** The picture has to wait for the network. */
  waiting = false
  held = false
  saving = false
  /** Where the video stands, and how long it is, in seconds. */
  position = 0
  duration = 0

  override onInit({ remoteUrl, localPath }: Args) {
    this.remoteUrl = String(remoteUrl ?? '')
    this.localPath = String(localPath ?? '')
    this.player.playsInline = true
    for (const event of events) this.player.addEventListener(event, this.look)
    this.own(() => {
      this.player.pause()
      setTimeout(() => this.unload(), PAGE_LEAVES)     // the page takes its picture along
    })
    this.hideControlsWhilePlaying()
    void this.initPlayer()
  }

  get progress() {
    return this.duration ? Math.min(1, this.position / this.duration) : 0
  }

  get time() {
    return `${formatDuration(this.position)} / ${formatDuration(this.duration)}`
  }

  /** A second try goes on where the first one broke off. */
  initPlayer = async () => {
    const isNewest = this.turn()
    this.failure = ''
    const source = await this.findSource()
    if (!isNewest()) return
    if (!source) return this.fail('视频地址无效')

    const { position } = this
    this.player.src = source
    this.player.currentTime = position
    this.play()
    this.after(PATIENCE, () => {
      if (!isNewest() || this.initialised || this.failure) return
      this.unload()
      this.failToLoad('no answer')
    })
  }

  private async findSource() {
    return this.localPath && await platform.files.read(this.localPath) ? this.localPath : this.remoteUrl
  }

  /** Reads the player's state. */
  private look = () => {
    const { paused, ended, error, readyState, currentTime, duration } = this.player
    if (error) return this.failToLoad(error.message)
    this.initialised = readyState >= HTMLMediaElement.HAVE_METADATA
    this.playing = !paused
    this.waiting = !paused && readyState < HTMLMediaElement.HAVE_FUTURE_DATA
    this.position = currentTime
    this.duration = Number.isFinite(duration) ? duration : 0
    if (ended) this.controlsVisible = true
  }

  private failToLoad(reason: string) {
    log('[VideoPlayer] init error:', reason)
    this.fail('视频加载失败', true)
  }

  private fail(text: string, canRetry = false) {
    this.failure = text
    this.canRetry = canRetry
    this.initialised = false
    this.controlsVisible = true
  }

  /** The browser may want a tap first; then the video stands still under its play button. */
  private play() {
    this.player.play().catch(() => {})
  }

  pause() {
    this.player.pause()
  }

  togglePlaying = () => {
    if (this.playing) this.pause()
    else this.play()
  }

  toggleControls = () => {
    this.controlsVisible = !this.controlsVisible
  }

  private hideControlsWhilePlaying() {
    let stay = () => {}
    this.watch(() => this.controlsVisible && this.initialised && this.playing && !this.waiting && !this.held, mayHide => {
      stay()
      if (mayHide) stay = this.after(CONTROLS_STAY, () => { this.controlsVisible = false })
    })
  }

  /** While the thumb is held, the video waits under it. */
  hold = () => {
    this.held = true
    this.player.playbackRate = 0
  }

  letGo = () => {
    this.held = false
    this.player.playbackRate = 1
  }

  seek(progress: number) {
    this.player.currentTime = Math.min(progress * this.duration, this.duration - SHORT_OF_END)
  }

  save = async () => {
    this.saving = true
    await MediaSaveUtil.saveNetworkVideo(this.remoteUrl)
    this.saving = false
  }

  private unload() {
    this.player.removeAttribute('src')
    this.player.load()
  }
}
