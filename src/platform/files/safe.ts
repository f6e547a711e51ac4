import { answer, openDatabase } from './database'
import { seal, unseal, type Sealed } from './seal'

/** Keeps pictures and videos for later runs of the app, encrypted, under names of the caller's. */
export interface Safe {
  /** Answers whether there was room. */
  put(name: string, files: readonly Blob[]): Promise<boolean>
  /** Nothing when they are not there. */
  get(name: string): Promise<Blob[] | undefined>
  names(): Promise<string[]>
  remove(name: string): Promise<void>
}

/** The room for all files together, in bytes. */
const ROOM = 200 * 1024 ** 2
/** A video is encrypted piece by piece, because it would fill the memory of many phones. */
const PIECE = 4 * 1024 ** 2

interface KeptFile {
  type: string
  size: number
  pieces: { iv: Sealed['iv'], data: Blob }[]
}

const table = async () => (await openDatabase('safe')).transaction('safe', 'readwrite').objectStore('safe')

export const browserSafe: Safe = {
  async put(name, files) {
    try {
      const sizes = (await answer<KeptFile[][]>((await table()).getAll())).flat().map(({ size }) => size)
      if ([...sizes, ...files.map(({ size }) => size)].reduce((sum, size) => sum + size, 0) > ROOM) return false
      const kept: KeptFile[] = []
      for (const file of files) kept.push(await lockedUp(file))
      await answer((await table()).put(kept, name))
      return true
    } catch {
      return false                             // the browser has no room, or cannot encrypt
    }
  },
  async get(name) {
    const kept = await table().then(rows => answer<KeptFile[] | undefined>(rows.get(name))).catch(() => undefined)
    return kept && Promise.all(kept.map(takenOut))
  },
  async names() {
    return await table().then(rows => answer(rows.getAllKeys())).catch(() => []) as string[]
  },
  async remove(name) {
    await table().then(rows => answer(rows.delete(name))).catch(() => {})             // a database that is broken keeps nothing either
  },
}

async function lockedUp(file: Blob): Promise<KeptFile> {
  const pieces: KeptFile['pieces'] = []
  for (let start = 0; start < file.size; start += PIECE) {
    const { iv, data } = await seal(await file.slice(start, start + PIECE).arrayBuffer())
    pieces.push({ iv, data: new Blob([data]) })
  }
  return { type: file.type, size: file.size, pieces }
}

async function takenOut({ type, pieces }: KeptFile) {
  const parts: Blob[] = []
  for (const { iv, data } of pieces) parts.push(new Blob([await unseal({ iv, data: await data.arrayBuffer() })]))
  return new Blob(parts, { type })
}
