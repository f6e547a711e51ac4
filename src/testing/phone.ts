/*
 * Puts under the app a set of platform services that the test drives. install() writes them onto
 * the shared platform object, so it has to run before the services that rely on them. What the app
 * does ends up in the phone's maps and lists; the test answers through fields that are read at
 * each call and through emitters the app listens to. One store serves both the platform and the IM
 * client, which exists only when a sandbox is given.
 */
import { Emitter } from '@/core/emitter'
import { platform } from '@/platform'
import { browserFiles } from '@/platform/files/files'
import type { Store, StoredValue } from '@/platform/files/store'
import { Above } from '@/platform/phone/above'
import type { LifecycleState } from '@/platform/phone/app-host'
import type { PermissionStatus } from '@/platform/phone/permissions'
import { ImClient } from '@/platform/sandbox-phone/im-client'
import { uploadTo, type ImPhone } from '@/platform/sandbox-phone/im-phone'
import { absentIm } from '@/platform/sdks/absent'
import type { EventParameters } from '@/platform/sdks/analytics'
import type { OneClickEvent } from '@/platform/sdks/one-click-login'
import type { PushTap } from '@/platform/sdks/push'
import type { WeChatResponse } from '@/platform/sdks/wechat'
import { settings } from '@/settings'
import type { Phones } from '../../sandbox/phone/phones'
import { PhoneLine } from './phone-line'

/**
 * Shared by all phones, so each install gets a name of its own: run1, then run2.
 */
let runs = 0

/** A phone for tests: it has every service, and the test plays the person and the system. */
export class Phone {
  readonly stored = new Map<string, StoredValue>()
  /**
   * The app's own writes don't reach onChange, which hears only what is sent through
   * storedElsewhere.
   */
  readonly store: Store = {
    open: async () => {},
    read: key => this.stored.get(key),
    keys: () => [...this.stored.keys()],
    latest: async key => this.stored.get(key),
    write: async (key, value) => Boolean(this.stored.set(key, value)),
    remove: async key => this.stored.delete(key),
    onChange: (key, listener) => this.storedElsewhere.listen(changed => {
      if (changed === key) listener()
    }),
    // Work under one name runs in turn, while other names don't wait for it. The new promise is in
    // the map before anything is awaited, so two calls in a row queue in that order. allSettled
    // lets the next one start even when the last has failed.
    alone: async (name, work) => {
      const done = Promise.allSettled([this.underWay.get(name)]).then(work)
      this.underWay.set(name, done)
      return done
    },
  }
  private readonly underWay = new Map<string, Promise<unknown>>()
  /** Another window of the app has changed the value of that key. */
  readonly storedElsewhere = new Emitter<string>()
  readonly safe = new Map<string, readonly Blob[]>()
  readonly lifecycle = new Emitter<LifecycleState>()
  readonly connected = new Emitter<boolean>()
  readonly vendorTokens = new Emitter<string>()
  readonly links = new Emitter<string>()
  readonly shortcuts = new Emitter<string>()
  readonly pushTaps = new Emitter<Record<string, string>>()
  readonly oneClick = new Emitter<OneClickEvent>()
  readonly wechat = new Emitter<WeChatResponse>()
  readonly events: { name: string, parameters: EventParameters }[] = []
  /** What the app asked the phone to do, in order: "exit", "vibrate 200", "open https://…". */
  readonly asked: string[] = []
  vendorToken: string | undefined = 'vaid-1'
  initialLink: string | undefined
  /**
   * Reading it doesn't clear it: the app gets the same shortcut again until the test unsets it.
   */
  pendingShortcut: string | undefined
  notifications: PermissionStatus = 'denied'
  /** What the person picks or makes, whatever picture or video the app asks for. */
  picked: Blob | undefined
  /** By which the app knows the answer to its last WeChat login. */
  loginState = ''
  alipayReply = { resultStatus: '9000', result: '', memo: '' }
  onPushTap?: (tap: PushTap) => void

  /** Every picture has the same size here, and every video the same length. */
  readonly imPhone: ImPhone = {
    store: this.store,
    files: browserFiles,
    // A blob of a text type gives 0 by 0. One of 'image/png' gives 300 by 400, and so does a read
    // that finds nothing, as the optional chain then ends in undefined.
    pictureSize: async path => (await browserFiles.read(path))?.type.startsWith('text/') ? { width: 0, height: 0 } : { width: 300, height: 400 },
    videoLength: async () => 12.4,
    // webHost is read at each upload, so an address set after the phone was made still holds.
    upload: file => uploadTo(`${settings.webHost}/sandbox`, file),
  }

  /** To the IM cloud: a test can cut and restore it. */
  readonly line?: PhoneLine
  readonly im?: ImClient

  /** Without a sandbox there is no IM. */
  constructor(sandbox?: Phones) {
    if (!sandbox) return
    // The line has to be there first: the client is built on its inner Line, which stays the same
    // when the test cuts and restores it.
    this.line = new PhoneLine(sandbox)
    this.im = new ImClient(this.line.line, this.imPhone)
  }

  /** The account that is logged in at the IM cloud, or "". */
  get imUser() {
    return this.im?.user ?? ''
  }

  /** Makes this phone the one that the app runs on. */
  install() {
    const ask = (what: string) => void this.asked.push(what)
    // push gives the new length, at least 1, so this resolves to true.
    const taken = async (what: string) => Boolean(this.asked.push(what))
    const done = { code: 0, desc: '', message: '' }
    // Also stands behind compress, crop and videoThumbnail, whatever they are given. With nothing
    // picked it gives undefined; a File keeps its name, and a bare Blob is called 'picked'.
    const pick = async () => this.picked && browserFiles.keep(this.picked, this.picked instanceof File ? this.picked.name : 'picked')
    let inFront = true
    this.lifecycle.listen(state => { inFront = state === 'resumed' })
    // The platform object stays and its services are replaced, so modules that have imported it
    // see the new ones. satisfies has the compiler refuse a list that lacks a required service,
    // which would otherwise be left over from the last phone.
    Object.assign(platform, {
      app: {
        packageInfo: async () => ({ packageName: 'com.norvek.quorrima', appName: '阔瑞', version: '1.4.0', buildNumber: '27' }),
        exit: () => ask('exit'),
        restart: () => ask('restart'),
        onLifecycle: listener => this.lifecycle.listen(listener),
        // A getter, as the value changes after install; a plain property would stay true.
        get inFront() { return inFront },
        above: new Above(),
        run: `run${++runs}`,
      },
      device: {
        info: async () => ({
          osVersion: '14', sdkLevel: 34, brand: 'Norvek', model: 'N1', device: 'n1', product: 'n1', hardware: 'qcom',
          buildText: 'UP1A', buildId: 'UP1A.1', supportedAbis: ['arm64-v8a'],
        }),
        bootSdk: async () => {},
        readVendorToken: async () => this.vendorToken,
        onVendorToken: listener => this.vendorTokens.listen(listener),
        oaid: async () => 'oaid-1',
        androidId: async () => 'android-1',
        queryAndroidId: async () => 'android-1',
        queryImei: async () => 'imei-1',
      },
      store: this.store,
      connectivity: { onChange: listener => this.connected.listen(listener) },
      permissions: {
        notificationStatus: async () => this.notifications,
        // Asking changes nothing by itself: the answer is what the test has put in notifications.
        requestNotification: async () => {
          ask('notification permission')
          return this.notifications
        },
        requestCamera: async () => 'granted',
        queryPushEnabled: async () => this.notifications === 'granted',
        openPushSettings: () => taken('push settings'),
      },
      feedback: { vibrate: ms => ask(`vibrate ${ms}`) },
      launcher: {
        canOpen: async () => true,
        openExternal: async url => ask(`open ${url}`),
        copyText: async text => ask(`copy ${text}`),
      },
      downloads: { download: async ({ url, fileName, title }) => ask(`download ${url} ${fileName} ${title}`) },
      webViews: {
        connect: () => ({ evaluate: script => ask(`evaluate ${script}`), disconnect: () => {} }),
        goBack: () => ask('web view back'),
      },
      links: { initial: async () => this.initialLink, onLink: listener => this.links.listen(listener) },
      shortcuts: {
        pending: async () => this.pendingShortcut,
        markReady: async () => {},
        onShortcut: listener => this.shortcuts.listen(listener),
      },
      push: {
        // Keeps the callback, so the test can deliver a tap by calling onPushTap. Taps sent
        // through pushTaps go to the listeners of onTap instead.
        register: async (_appId, onTap) => {
          this.onPushTap = onTap
          return done
        },
        stopForegroundNotifications: async () => {},
        vendor: async () => 'norvek',
        setBadge: async count => ask(`badge ${count}`),
        parseExt: async ext => JSON.parse(ext) as object,
        onTap: listener => this.pushTaps.listen(listener),
        markTapReady: async () => {},
      },
      im: this.im ?? absentIm,
      oneClickLogin: {
        start: async () => ask('carrier page'),
        closePage: async () => ask('close carrier page'),
        onEvent: listener => this.oneClick.listen(listener),
      },
      analytics: {
        init: async () => {},
        event: (name, parameters) => void this.events.push({ name, parameters }),
        profileSignIn: userId => ask(`profile ${userId}`),
        profileSignOff: () => ask('profile off'),
        startLinkService: async () => true,
      },
      ads: { load: async adId => ({ picture: `/ads/${adId}.svg`, text: '广告' }) },
      updates: { download: async url => `/files/${url}`, install: async path => ask(`install ${path}`) },
      sounds: {
        load: () => ({
          // Playing 'a.mp3' and calling the returned function leaves 'play a.mp3' and 'stop a.mp3'
          // in asked.
          play: url => {
            ask(`play ${url}`)
            return () => ask(`stop ${url}`)
          },
          pause: () => ask('pause sounds'),
          resume: () => ask('resume sounds'),
          close: () => ask('close sounds'),
        }),
      },
      files: browserFiles,
      media: {
        pickImage: pick, pickVideo: pick, lighten: async picture => picture, compress: pick, crop: pick, videoThumbnail: pick,
        saveToGallery: path => taken(`save ${path}`),
      },
      safe: {
        put: async (name, files) => Boolean(this.safe.set(name, files)),
        // A copy of the list, so a caller who changes it doesn't change what is kept; undefined
        // for an unknown name.
        get: async name => this.safe.get(name)?.slice(),
        names: async () => [...this.safe.keys()],
        remove: async name => void this.safe.delete(name),
      },
      steps: { requestAccess: async () => ({ authorized: true, permanentlyDenied: false }), total: async () => 1000 },
      wechat: {
        register: async () => true,
        installed: async () => true,
        shareImage: (_image, scene) => taken(`share image ${scene}`),
        shareWebPage: ({ url }, scene) => taken(`share ${url} ${scene}`),
        openMiniProgram: userName => taken(`mini program ${userName}`),
        // The true it gives is no login yet: the test sends the answer through wechat, and finds
        // in loginState the state the app gave.
        login: (_scope, state) => {
          this.loginState = state
          return taken('wechat login')
        },
        pay: ({ prepayId }) => taken(`wechat pay ${prepayId}`),
        openBusinessView: type => taken(`wechat ${type}`),
        onResponse: listener => this.wechat.listen(listener),
      },
      alipay: {
        register: async () => {},
        // Leaves no trace in asked, unlike the WeChat payment.
        pay: async () => this.alipayReply,
        authorise: async () => this.alipayReply,
      },
    } satisfies typeof platform)
    // Lets startApp chain it to the constructor. Its prepare changes the phone only after this,
    // which works because the services read the fields when called.
    return this
  }
}
