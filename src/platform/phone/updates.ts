/** Downloads and installs a new version of the app. */
export interface Updates {
  /** Answers where the file lies; throws when it cannot be had. `onProgress` is told shares from 0 to 1. */
  download(url: string, onProgress: (share: number) => void): Promise<string>
  /** Hands the file to the system's installer. */
  install(path: string): Promise<void>
}
