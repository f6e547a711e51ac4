import type { Files } from '../files/files'
import type { Store } from '../files/store'

export interface Size {
  width: number
  height: number
}

/** What the IM client asks of the phone that it runs on. */
export interface ImPhone {
  store: Pick<Store, 'read' | 'latest' | 'write' | 'remove'>
  files: Pick<Files, 'read'>
  /** Zeros for what is no picture. */
  pictureSize(path: string): Promise<Size>
  /** In seconds; 0 when it isn't known. */
  videoLength(path: string): Promise<number>
  /** Answers the address at which everybody finds the file. */
  upload(file: File): Promise<string>
}

/** Hands a file to the sandbox, which shows it to everybody. */
export async function uploadTo(sandbox: string, file: File) {
  const response = await fetch(`${sandbox}/im/files`, { method: 'POST', body: file })
  if (!response.ok) throw new Error(`${response.status}|文件上传失败`)
  const { url } = await response.json() as { url: string }
  return url
}
