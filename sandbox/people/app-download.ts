/** The page that a merchant's 应用下载 leads to, and its picture to scan. */
export const appDownload = (origin: string) => {
  const page = `${origin}/h5/guide`
  return { page, picture: `${origin}/sandbox/qrcode/${encodeURIComponent(page)}.png` }
}
