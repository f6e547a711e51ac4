import type { Stop } from './stop'

/** What a page in a frame wants from the app. */
export interface WebViewEvents {
  /** The page calls a handler of the app by name; the answer becomes the call's result there. */
  onCall(handler: string, args: unknown[]): Promise<unknown>
  onDownload(url: string): void
  /** A page that may call has come. */
  onArrive(): void
  /** The page makes room for the one at this address. */
  onLeave(url: string): void
}

export interface WebView {
  /** Runs a script in the page that shows now. */
  evaluate(script: string): void
  disconnect: Stop
}

/** Web pages that may call the app. */
export interface WebViews {
  /** Listens to the page in the frame, as long as it comes from one of the origins. */
  connect(frame: HTMLIFrameElement, origins: string[], events: WebViewEvents): WebView
  /** What the back key does: the page before in the frame's history, or else out of the layer. */
  goBack(): void
}

/**
 * A browser lets a page and the app exchange messages. The page sends `{ handler, args }` with a port for the answer,
 * or `{ download }`, and gets `{ script }`. It says `{ here }` when it comes, and `{ leavesFor }` when a link is followed.
 */
export const browserWebViews: WebViews = {
  connect(frame, origins, events) {
    let origin = ''                            // of the page that was heard last
    const listener = ({ source, origin: from, data, ports: [port] }: MessageEvent) => {
      if (source !== frame.contentWindow || !origins.includes(from)) return
      origin = from
      if (data?.here) events.onArrive()
      if (typeof data?.leavesFor === 'string') events.onLeave(data.leavesFor)
      if (typeof data?.download === 'string') events.onDownload(data.download)
      if (port && Array.isArray(data?.args)) void events.onCall(String(data.handler), data.args).then(answer => port.postMessage(answer))
    }
    addEventListener('message', listener)
    return {
      // The browser drops it when another origin's page has taken the frame meanwhile.
      evaluate: script => void (origin && frame.contentWindow?.postMessage({ script }, origin)),
      disconnect: () => removeEventListener('message', listener),
    }
  },
  goBack: () => history.back(),
}
