export interface LocalFile {
  /** Names the file to the other services; `<img>` and `<video>` show it. */
  path: string
  name: string
  size: number
}

/** Files that the app has picked, made or downloaded. They may be gone after a restart. */
export interface Files {
  keep(content: Blob, name: string): Promise<LocalFile>
  /** Nothing when the file is gone. */
  read(path: string): Promise<File | undefined>
  remove(path: string): Promise<void>
  /** What caches and temporary files take, in bytes. */
  cacheSize(): Promise<number>
}

const kept = new Map<string, File>()

export const browserFiles: Files = {
  async keep(content, name) {
    const file = new File([content], name, { type: content.type })
    const path = URL.createObjectURL(file)
    kept.set(path, file)
    return { path, name, size: file.size }
  },
  async read(path) {
    return kept.get(path)
  },
  async remove(path) {
    URL.revokeObjectURL(path)
    kept.delete(path)
  },
  async cacheSize() {
    let size = (await navigator.storage?.estimate())?.usage ?? 0
    for (const file of kept.values()) size += file.size
    return size
  },
}

/** Gives a file to the browser's downloads. */
export function handOut(file: File) {
  const url = URL.createObjectURL(file)
  Object.assign(document.createElement('a'), { href: url, download: file.name }).click()
  setTimeout(() => URL.revokeObjectURL(url), 60_000)
}
