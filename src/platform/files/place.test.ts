/*
 * Builds small picture and video files byte by byte, runs them through `withoutPlace` and searches
 * the result. Each case lists `telling` pieces that must vanish and `staying` pieces that must
 * survive. The builders nest: `notes` and `xmp` are wrapped by `segment`, `chunk` or `box`, whose
 * length fields have to be right for the parts to be found.
 */
import { crc32 } from 'node:zlib'
import { expect, test } from 'vitest'
import { withoutPlace } from './place'

/**
 * Writes each value as four bytes, highest first. `Buffer.from` keeps only the low eight bits of a
 * number, so the shifts need no mask.
 */
const be = (...values: number[]) => Buffer.concat(values.map(value => Buffer.from([value >>> 24, value >>> 16, value >>> 8, value])))
/**
 * The size counts its own four bytes and the four of the type: `ftyp` with `heic` says 12. Latin-1
 * keeps the © of `©xyz` a single byte, as a type has exactly four.
 */
const box = (type: string, ...content: Uint8Array[]) => Buffer.concat([be(8 + Buffer.concat(content).length), Buffer.from(type, 'latin1'), ...content])
const SECRET = Buffer.from([39, 0, 0, 1])

/** A camera's notes: it was held upright, and where. The latitude lies outside of its directory. */
function notes(isLittle: boolean) {
  // Both helpers serve small numbers only: `long` fills a single byte, so offsets must stay below
  // 256.
  const short = (value: number) => isLittle ? [value, value >> 8] : [value >> 8, value]
  const long = (value: number) => isLittle ? [value, 0, 0, 0] : [0, 0, 0, value]
  const entry = (tag: number, type: number, count: number, value: number[]) => [...short(tag), ...short(type), ...long(count), ...value]
  // The offsets are counted by hand. A directory takes 2 bytes for its count, 12 for each entry
  // and 4 for the next offset, so the first runs from 8 to 38 and the second from 38 to 68, where
  // the latitude starts. Adding an entry moves them all, and the `subarray(0, 38)` used below.
  return Buffer.from([
    ...isLittle ? [0x49, 0x49, 42, 0] : [0x4d, 0x4d, 0, 42], ...long(8),
    ...short(2), ...entry(0x112, 3, 1, [...short(6), 0, 0]), ...entry(0x8825, 4, 1, long(38)), ...long(0),
    ...short(2), ...entry(1, 2, 2, [78, 0, 0, 0]), ...entry(2, 5, 1, long(68)), ...long(0),
    ...SECRET, ...SECRET,
  ])
}
/**
 * Mixes both kinds of quotes, an apostrophe within text and characters of several bytes, so that
 * the place is found however it is written, while the camera's make stays.
 */
const xmp = Buffer.from(`<x:xmpmeta><rdf:RDF><rdf:Description exif:GPSLatitude="39,54.5N" tiff:Make='N1'><photoshop:City>Xi'an 西安市</photoshop:City></rdf:Description></rdf:RDF></x:xmpmeta>`)
/**
 * The length counts its own two bytes but not the marker. `+` binds tighter than `>>`, so the high
 * byte comes from the whole sum.
 */
const segment = (marker: number, content: Buffer) => Buffer.concat([Buffer.from([255, marker, content.length + 2 >> 8, content.length + 2]), content])
/**
 * The checksum covers type and content, but not the length.
 */
const chunk = (type: string, content: Buffer) => {
  const named = Buffer.concat([Buffer.from(type), content])
  return Buffer.concat([be(content.length), named, be(crc32(named))])
}
const image = Buffer.from('the picture itself')
const position = Buffer.from('+39.9042+116.4074/')
const keyed = Buffer.from('+39.9042+116.4074+044.123/')
const loci = Buffer.concat([be(0), Buffer.from('\u0000\u0000西湖\u0000\u0000'), SECRET, SECRET])

/**
 * In the Android video `position` also lies within `mdat`, where it is picture data and must stay;
 * `telling` therefore looks for it together with the four bytes before it. The iPhone's `mdat` has
 * 1 as its size and the real one in eight bytes after the type: 16 of header and 18 of content
 * make 34.
 */
const files: Record<string, { type: string, parts: Buffer[], telling: Buffer[], staying: Buffer[] }> = {
  ...Object.fromEntries([true, false].map(isLittle => [`a JPEG, ${isLittle ? 'little' : 'big'} end first`, {
    type: 'image/jpeg',
    parts: [Buffer.from([255, 0xd8]), segment(0xe1, Buffer.concat([Buffer.from('Exif\0\0'), notes(isLittle)])), segment(0xe1, xmp), image],
    telling: [SECRET, Buffer.from('39,54'), Buffer.from('an 西安')], staying: [notes(isLittle).subarray(0, 38), Buffer.from(`tiff:Make='N1'`), image],
  }])),
  'a PNG': {
    type: 'image/png',
    parts: [Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), chunk('eXIf', notes(false)), chunk('iTXt', xmp), chunk('IDAT', image)],
    telling: [SECRET, Buffer.from('39,54')], staying: [notes(false).subarray(0, 38), chunk('IDAT', image)],
  },
  'a WebP': { type: 'image/webp', parts: [Buffer.from('RIFF....WEBPEXIF....'), notes(true), Buffer.from('XMP ....'), xmp], telling: [SECRET, Buffer.from('39,54')], staying: [notes(true).subarray(0, 38)] },
  'a HEIC': { type: '', parts: [box('ftyp', Buffer.from('heic')), box('mdat', image, be(6), Buffer.from('Exif\0\0'), notes(false))], telling: [SECRET], staying: [image, notes(false).subarray(0, 38)] },
  'a video of an Android phone': {
    type: 'video/mp4',
    parts: [box('ftyp', Buffer.from('isom')), box('mdat', image, position), box('moov', box('mvhd', image), box('udta', box('©xyz', be(0x1215c7), position), box('loci', loci)), box('trak', image))],
    telling: [Buffer.concat([be(0x1215c7), position]), SECRET, Buffer.from('西湖')], staying: [box('mdat', image, position), box('mvhd', image), box('trak', image)],
  },
  'a video of an iPhone, whose pictures come first and have a long size': {
    type: 'video/quicktime',
    parts: [
      Buffer.concat([be(1), Buffer.from('mdat'), be(0, 16 + image.length), image]),
      box('moov', box('meta', box('keys', Buffer.from('com.apple.quicktime.location.ISO6709')), box('ilst', box('data', keyed)))),
    ],
    telling: [keyed], staying: [image, Buffer.from('ISO6709')],
  },
}

test.each(Object.entries(files))('%s no longer tells where it was taken, and is the same in all else', async (_, { type, parts, telling, staying }) => {
  const before = Buffer.concat(parts)
  const file = await withoutPlace(new Blob([before], { type }))
  const after = Buffer.from(await file.arrayBuffer())
  const has = (content: Buffer, pieces: Buffer[]) => pieces.map(piece => content.includes(piece))
  // Checks the sample first: a piece that was not there before would prove nothing by being absent
  // afterwards.
  expect([has(before, telling), has(before, staying)]).toEqual([telling.map(() => true), staying.map(() => true)])
  expect([has(after, telling), has(after, staying)]).toEqual([telling.map(() => false), staying.map(() => true)])
  // An unchanged length means that nothing has shifted, so offsets stored in the file still point
  // to the right bytes.
  expect([after.length, file.type]).toEqual([before.length, type])
  if (type === 'image/png') {
    // Walks the chunks after the 8 bytes of signature. Each takes 12 bytes beside its content:
    // `IDAT` with 18 bytes takes 30, and its checksum lies 26 from its start. Clearing notes
    // without renewing the checksum would fail here.
    for (let start = 8; start < after.length; start += 12 + after.readUInt32BE(start)) {
      const end = start + 8 + after.readUInt32BE(start)
      expect(after.readUInt32BE(end)).toBe(crc32(after.subarray(start + 4, end)))
    }
  }
})

// The first ends before the offset of its directory, the second points far beyond its end, and the
// third shares only `RIFF` with a WebP.
test.each([
  ['no notes', 'II*\0'], ['notes that point out of the file', 'MM\0*\xff\xff\xff\xff'], ['another kind of video', 'RIFF\xff\xff\xff\xffAVI LIST....'], ['nothing', ''],
])('a file with %s stays as it is', async (_, content) => {
  // Each content is tried under both types, so the declared type often does not fit what the bytes
  // say.
  for (const type of ['image/jpeg', 'video/mp4']) {
    const file = new Blob([Buffer.from(content, 'latin1')], { type })
    expect(await (await withoutPlace(file)).arrayBuffer()).toEqual(await file.arrayBuffer())
  }
})
