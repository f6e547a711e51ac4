import { browserFiles, handOut } from '../files'
import type { Updates } from '../updates'

export const updates: Updates = {
  async download(url, onProgress) {
    const response = await fetch(url)
    if (!response.ok) throw new Error(`download answered ${response.status}`)
    const total = Number(response.headers.get('Content-Length'))
    let received = 0
    const counter = new TransformStream<Uint8Array, Uint8Array>({
      transform(chunk, controller) {
        received += chunk.length
        if (total) onProgress(received / total)
        controller.enqueue(chunk)
      },
    })
    const content = await new Response(response.body!.pipeThrough(counter)).blob()
    const { path } = await browserFiles.keep(content, `update_${Date.now()}.apk`)
    return path
  },
  /** The file becomes a download of the browser, which the system offers to install. */
  async install(path) {
    const file = await browserFiles.read(path)
    if (file) handOut(file)
  },
}
