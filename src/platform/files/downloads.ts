export interface Download {
  url: string
  fileName: string
  /** What the phone shows while it works. */
  title: string
}

/** The phone's own downloader, for files that web pages offer. */
export interface Downloads {
  /** Ends when the file is there; throws when it does not come. */
  download(file: Download): Promise<void>
}

/** A browser takes it from here, and does not tell how it went. */
export const browserDownloads: Downloads = {
  async download({ url, fileName }) {
    Object.assign(document.createElement('a'), { href: url, download: fileName, target: '_blank', rel: 'noopener' }).click()
  },
}
