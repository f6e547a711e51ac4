export interface LocalFile {
  /** Names the file to the other services; `<img>` and `<video>` show it. */
  path: string
  name: string
  size: number
}

/** Files that the app has picked, made or downloaded. They may be gone after a restart. */
export interface Files {
  keep(content: Blob, name: string): Promise<LocalFile>
  /**
   * Gets a file from anywhere, without the app's own headers, and keeps it. Throws when it does not come.
   * `onProgress` hears from 0 to 1 where the size is known. A browser gets it only from servers that allow the app's origin.
   */
  download(url: string, name: string, onProgress?: (progress: number) => void, signal?: AbortSignal): Promise<LocalFile>
  /** Nothing when the file is gone. */
  read(path: string): Promise<File | undefined>
  remove(path: string): Promise<void>
  /** All that are here now. */
  list(): Promise<LocalFile[]>
}

const kept = new Map<string, File>()

export const browserFiles: Files = {
  async keep(content, name) {
    const file = new File([content], name, { type: content.type })
    const path = URL.createObjectURL(file)
    kept.set(path, file)
    return { path, name, size: file.size }
  },
  async download(url, name, onProgress, signal) {
    const response = await fetch(url, { credentials: 'omit', referrerPolicy: 'no-referrer', signal })
    if (!response.ok) throw new Error(`download answered ${response.status}`)
    const total = Number(response.headers.get('Content-Length'))
    let received = 0
    const counter = new TransformStream<Uint8Array, Uint8Array>({
      transform(chunk, controller) {
        received += chunk.length
        if (total) onProgress?.(received / total)
        controller.enqueue(chunk)
      },
    })
    const content = await new Response(response.body!.pipeThrough(counter), { headers: response.headers }).blob()
    if (!content.size) throw new Error('download failed')
    return this.keep(content, name)
  },
  async read(path) {
    return kept.get(path)
  },
  async remove(path) {
    URL.revokeObjectURL(path)
    kept.delete(path)
  },
  async list() {
    return Array.from(kept, ([path, { name, size }]) => ({ path, name, size }))
  },
}

/** Gives a file to the browser's downloads. */
export function handOut(file: File) {
  const url = URL.createObjectURL(file)
  Object.assign(document.createElement('a'), { href: url, download: file.name }).click()
  setTimeout(() => URL.revokeObjectURL(url), 60_000)
}
