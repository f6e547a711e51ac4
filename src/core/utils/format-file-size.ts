/**
 * Picks the unit by steps of 1024, each limit belonging to the larger one: 1048576 bytes give
 * "1.00MB".
 */
const KB = 1024
const MB = KB * KB
const GB = KB * MB

/** 1536 gives "1.5KB". */
export function formatFileSize(bytes: number): string {
  if (bytes < KB) return `${bytes}B`
  if (bytes < MB) return `${(bytes / KB).toFixed(1)}KB`
  if (bytes < GB) return `${(bytes / MB).toFixed(2)}MB`
  return `${(bytes / GB).toFixed(2)}GB`
}
