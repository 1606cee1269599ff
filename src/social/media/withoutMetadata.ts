// Takes out of a picture what names a place, a device or a person, and leaves its pixels as they are. What isn't known to
// belong to the picture goes, also whatever hangs behind its end. Formats: JFIF with Exif 2.3, PNG, WebP, GIF89a.

import { attempt } from '#lib/attempt.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { toLittleEndian } from '#lib/bytes/littleEndian.ts'

type Bytes = Uint8Array<ArrayBuffer>

const FORMATS: Readonly<Record<string, (bytes: Uint8Array) => Bytes>> = {
  'image/jpeg': cleanJpeg,
  'image/png': cleanPng,
  'image/webp': cleanWebp,
  'image/gif': cleanGif,
}

/** Nothing for other formats, and for a file that is not what it says or is cut off. */
export function withoutMetadata(bytes: Uint8Array, mime: string): Bytes | undefined {
  return attempt(() => FORMATS[mime]?.(bytes))
}

const ascii = (bytes: Uint8Array, from = 0, to?: number) => String.fromCharCode(...bytes.subarray(from, to))

function expectText(reader: ByteReader, text: string): Bytes {
  const found = reader.bytes(text.length)
  if (ascii(found) !== text) throw new TypeError(`This is not ${text}`)
  return found
}

const JPEG = { start: 0xd8, end: 0xd9, scan: 0xda, comment: 0xfe, app0: 0xe0, app1: 0xe1, app15: 0xef }
/** The application segments that change how the pixels look. */
const JPEG_APPS = ['JFIF\0', 'ICC_PROFILE\0', 'Adobe']

function cleanJpeg(bytes: Uint8Array): Bytes {
  const reader = new ByteReader(bytes, 'big')
  if (reader.u16() !== 0xff00 + JPEG.start) throw new TypeError('This is no JPEG')
  const parts: Uint8Array[] = []
  let turn = 1
  for (;;) {
    if (reader.u8() !== 0xff) throw new TypeError('A marker is missing')
    const marker = reader.u8()
    if (marker === JPEG.end) break
    const length = reader.u16()
    const body = reader.bytes(length - 2)
    const isApp = marker >= JPEG.app0 && marker <= JPEG.app15
    if (marker === JPEG.app1) turn = exifOrientation(body) ?? turn
    const isKept = isApp
      ? JPEG_APPS.some((name) => ascii(body, 0, name.length) === name)
      : marker !== JPEG.comment
    if (isKept) parts.push(Uint8Array.of(0xff, marker), toBigEndian(length, 2), body)
    if (marker === JPEG.scan) parts.push(scanData(bytes, reader))
  }
  const start = Uint8Array.of(0xff, JPEG.start)
  return concatBytes(start, ...(turn === 1 ? [] : [exifOf(turn)]), ...parts, Uint8Array.of(0xff, JPEG.end))
}

/** Up to the next marker that isn't part of the data: a stuffed byte or a restart. */
function scanData(bytes: Uint8Array, reader: ByteReader): Bytes {
  let end = reader.position
  while (end < bytes.length) {
    const next = bytes[end + 1] ?? 0
    if (bytes[end] === 0xff && next !== 0 && !(next >= 0xd0 && next <= 0xd7)) break
    end++
  }
  return reader.bytes(end - reader.position)
}

const ORIENTATION = 0x0112

/** Without it the picture would lie on its side. */
function exifOrientation(body: Uint8Array): number | undefined {
  return attempt(() => {
    if (ascii(body, 0, 6) !== 'Exif\0\0') return undefined
    const tiff = body.subarray(6)
    const order = ascii(tiff, 0, 2) === 'II' ? 'little' : 'big'
    const reader = new ByteReader(tiff, order)
    reader.bytes(4)
    reader.bytes(reader.u32() - 8)
    for (let left = reader.u16(); left > 0; left--) {
      const tag = reader.u16()
      reader.bytes(6)
      const value = reader.u16()
      reader.bytes(2)
      if (tag === ORIENTATION) return value >= 1 && value <= 8 ? value : undefined
    }
    return undefined
  })
}

/** An Exif segment with nothing but the orientation. */
function exifOf(turn: number): Bytes {
  const entry = [ORIENTATION >> 8, ORIENTATION & 0xff, 0, 3, 0, 0, 0, 1, 0, turn, 0, 0]
  const tiff = [0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1, ...entry, 0, 0, 0, 0]
  const body = Uint8Array.of(...'Exif\0\0'.split('').map((letter) => letter.charCodeAt(0)), ...tiff)
  return concatBytes(Uint8Array.of(0xff, JPEG.app1), toBigEndian(body.length + 2, 2), body)
}

/** Beside the critical ones, whose names begin with a capital letter: colours, transparency, size and animation. */
const PNG_CHUNKS = [
  'gAMA',
  'cHRM',
  'sRGB',
  'iCCP',
  'cICP',
  'sBIT',
  'tRNS',
  'bKGD',
  'pHYs',
  'acTL',
  'fcTL',
  'fdAT',
]

function cleanPng(bytes: Uint8Array): Bytes {
  const reader = new ByteReader(bytes, 'big')
  const parts = [expectText(reader, '\x89PNG\r\n\x1a\n')]
  for (let type = ''; type !== 'IEND';) {
    const length = reader.u32()
    const named = reader.bytes(4 + length)
    const check = reader.bytes(4)
    type = ascii(named, 0, 4)
    if (/^[A-Z]/.test(type) || PNG_CHUNKS.includes(type)) parts.push(toBigEndian(length, 4), named, check)
  }
  return concatBytes(...parts)
}

const WEBP_CHUNKS = ['VP8 ', 'VP8L', 'VP8X', 'ALPH', 'ANIM', 'ANMF', 'ICCP']
/** The bits of the header that announce Exif and XMP. */
const WEBP_METADATA = 0b1100

function cleanWebp(bytes: Uint8Array): Bytes {
  const reader = new ByteReader(bytes, 'little')
  expectText(reader, 'RIFF')
  const end = 8 + reader.u32()
  const parts: Uint8Array[] = [expectText(reader, 'WEBP')]
  while (reader.position < end) {
    const type = ascii(reader.bytes(4))
    const length = reader.u32()
    const body = reader.bytes(length + (length % 2))
    if (type === 'VP8X') body[0] = (body[0] ?? 0) & ~WEBP_METADATA
    if (WEBP_CHUNKS.includes(type))
      parts.push(
        Uint8Array.from(type, (letter) => letter.charCodeAt(0)),
        toLittleEndian(length, 4),
        body,
      )
  }
  const content = concatBytes(...parts)
  return concatBytes(bytes.subarray(0, 4), toLittleEndian(content.length, 4), content)
}

const GIF = { extension: 0x21, image: 0x2c, end: 0x3b, application: 0xff, comment: 0xfe }
/** They say how often an animation repeats. */
const GIF_APPS = ['NETSCAPE2.0', 'ANIMEXTS1.0']

function cleanGif(bytes: Uint8Array): Bytes {
  const reader = new ByteReader(bytes, 'little')
  const colours = (flags = 0) => reader.bytes(flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0)
  const blocks = () => {
    const found: Uint8Array[] = []
    for (;;) {
      const size = reader.u8()
      found.push(Uint8Array.of(size), reader.bytes(size))
      if (size === 0) return concatBytes(...found)
    }
  }
  expectText(reader, 'GIF8')
  const screen = reader.bytes(9)
  const parts: Uint8Array[] = [bytes.subarray(0, 4), screen, colours(screen[6])]
  for (;;) {
    const kind = reader.u8()
    if (kind === GIF.end) return concatBytes(...parts, Uint8Array.of(kind))
    if (kind === GIF.image) {
      const frame = reader.bytes(9)
      parts.push(Uint8Array.of(kind), frame, colours(frame[8]), reader.bytes(1), blocks())
    } else if (kind === GIF.extension) {
      const label = reader.u8()
      const body = blocks()
      const isKept = label === GIF.application ? GIF_APPS.includes(ascii(body, 1, 12)) : label !== GIF.comment
      if (isKept) parts.push(Uint8Array.of(kind, label), body)
    } else throw new TypeError('This is no part of a GIF')
  }
}
