/** What XMP calls it. */
const name = String.raw`:(?:GPS\w+|City|\w*State|Country\w*|Location\w*|Sublocation|WorldRegion)\s*`
/** Where a file tells its place as text: as an XMP attribute or element, which never holds 0 or 255, or as a video does, "+39.9042+116.4074/". Each match ends with it. */
const texts = [
  ...[String.raw`=\s*"([^"\0\xff]+)`, String.raw`=\s*'([^'\0\xff]+)`, String.raw`>([^<\0\xff]+)`].map(value => new RegExp(name + value, 'g')),
  /([+-]\d{1,6}\.\d+[+-]\d{1,7}\.\d+[-+.\d]*)/g,
]
/** The start of a camera's notes, which are a TIFF in every kind of picture. */
const notes = /II\*\0|MM\0\*/g
const GPS = 0x8825
/** The bytes that a value takes, by the code of its type. */
const sizes = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]
const LONGEST_VALUE = 1000

/**
 * The same picture or video without the place where it was taken. All else stays, as how the camera was held.
 * What a video shows, by far the most of it, isn't even read.
 */
export async function withoutPlace(file: Blob): Promise<Blob> {
  const parts: BlobPart[] = []
  let done = 0
  for (const [start, end] of file.type.startsWith('video/') ? await boxesOf(file) : [[0, file.size] as const]) {
    const bytes = new Uint8Array(await file.slice(start, end).arrayBuffer())
    blankPlace(bytes)
    parts.push(file.slice(done, start), bytes)
    done = end
  }
  return new Blob([...parts, file.slice(done)], { type: file.type })
}

/** Where the pieces of an MP4 or MOV lie that say something about it. */
async function boxesOf(video: Blob) {
  const boxes: [start: number, end: number][] = []
  for (let start = 0, end; start + 16 <= video.size; start = end) {
    const head = new DataView(await video.slice(start, start + 16).arrayBuffer())
    const size = head.getUint32(0)
    end = start + (size === 1 ? Number(head.getBigUint64(8)) : size || video.size)
    if (end < start + 8 || end > video.size && size) break             // of another kind, or cut off
    if (head.getUint32(4) !== 0x6d646174) boxes.push([start, end])     // "mdat"
  }
  return boxes
}

function blankPlace(bytes: Uint8Array) {
  const text = new TextDecoder('latin1').decode(bytes)
  for (const { index } of text.matchAll(notes)) blankGps(bytes.subarray(index))
  for (const { 0: found, 1: place, index } of texts.flatMap(pattern => [...text.matchAll(pattern)])) {
    const end = index + found.length
    bytes.fill(0x20, end - place!.length, end)
  }
  for (const { index } of text.matchAll(/loci\0{4}/g)) {
    bytes.fill(0, index + 4, index - 4 + new DataView(bytes.buffer).getUint32(index - 4))
    bytes.set(new TextEncoder().encode('free'), index)                 // a box that nobody reads
  }
  if (text.startsWith('PNG', 1)) renewChecksums(bytes)
}

/** Empties the directory of GPS values, and what it points to. */
function blankGps(tiff: Uint8Array) {
  const view = new DataView(tiff.buffer, tiff.byteOffset)
  const isLittle = tiff[0] === 0x49
  const short = (at: number) => view.getUint16(at, isLittle)
  const long = (at: number) => view.getUint32(at, isLittle)
  const entriesOf = (directory: number) => Array.from({ length: short(directory) }, (_, index) => directory + 2 + index * 12)
  try {
    const pointer = entriesOf(long(4)).find(entry => short(entry) === GPS && long(entry + 4) === 1)
    if (!pointer) return
    const directory = long(pointer + 8)
    const entries = entriesOf(directory)
    for (const entry of entries) {
      const size = sizes[short(entry + 2)]! * long(entry + 4)
      if (size > 4 && size < LONGEST_VALUE) tiff.fill(0, long(entry + 8), long(entry + 8) + size)
    }
    tiff.fill(0, directory, directory + 2 + entries.length * 12)
  } catch {
    // No notes, only the same four bytes.
  }
}

/** A PNG has one after each of its chunks, and readers pass over a chunk whose sum is wrong. */
function renewChecksums(png: Uint8Array) {
  const view = new DataView(png.buffer)
  for (let start = 8, end; start + 12 <= png.length; start = end + 4) {
    end = start + 8 + view.getUint32(start)
    const chunk = png.subarray(start + 4, end)
    if (end + 4 <= png.length && /^(eXIf|iTXt|tEXt)/.test(String.fromCharCode(...chunk.subarray(0, 4)))) view.setUint32(end, checksum(chunk))
  }
}

function checksum(bytes: Uint8Array) {
  let sum = -1
  for (const byte of bytes) {
    sum ^= byte
    for (let bit = 0; bit < 8; bit++) sum = sum >>> 1 ^ (sum & 1 && 0xedb88320)
  }
  return ~sum
}
