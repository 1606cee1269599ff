/*
 * Builds small JPEG, PNG, WebP and GIF files byte by byte, plants a coordinate wherever metadata
 * can sit, and compares what `withoutMetadata` leaves with a file assembled without it. The pixel
 * data are mere words, since the cleaners copy them without decoding. A second group runs
 * `cleanImage` against a stubbed canvas to see which candidate wins, and the last test checks the
 * sizes and rates of `planVideo`.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { toLittleEndian } from '#lib/bytes/littleEndian.ts'

import { cleanImage } from './cleanImage.ts'
import { planVideo } from './planVideo.ts'
import { withoutMetadata } from './withoutMetadata.ts'

const SECRET = '38.7223 -9.1393'
/**
 * One byte per letter, so '\x89' becomes the single byte 0x89 and not two as in UTF-8.
 */
const text = (value: string) => Uint8Array.from(value, (letter) => letter.charCodeAt(0))
const of = (...bytes: number[]) => Uint8Array.of(...bytes)
const join = concatBytes

/**
 * A JPEG length counts its own two bytes: the four letters of 'size' give 6.
 */
const segment = (marker: number, body: Uint8Array) =>
  join(of(0xff, marker), toBigEndian(body.length + 2, 2), body)
const frame = segment(0xc0, text('size'))
/** With a stuffed byte and a restart marker, and a second scan as progressive pictures have. */
const scans = join(segment(0xda, of(1)), of(9, 0xff, 0, 8, 0xff, 0xd0, 7), segment(0xda, of(2)), of(6))
const jfif = segment(0xe0, text('JFIF\0rest'))
/** Big-endian, then little-endian as most phones write it; both say "turn right", and where. */
const exif = (little: boolean, turn = 6) => {
  const number = (value: number, length: number) =>
    little ? toLittleEndian(value, length) : toBigEndian(value, length)
  // Twelve bytes: tag, type 3 for a 16-bit number, a count of one, the value, and two bytes of
  // padding.
  const entry = (tag: number, value: number) =>
    join(number(tag, 2), number(3, 2), number(1, 4), number(value, 2), number(0, 2))
  // The directory starts at offset 8, right behind this header, and holds two entries. The
  // orientation is the second, so the reader has to step over another one first.
  const tiff = join(text(little ? 'II' : 'MM'), number(42, 2), number(8, 4), number(2, 2))
  return segment(
    0xe1,
    join(text('Exif\0\0'), tiff, entry(0x10f, 1), entry(0x112, turn), number(0, 4), text(SECRET)),
  )
}
/**
 * Written out by hand, as the segment that the cleaner should build itself: big-endian, one entry,
 * orientation 6, whatever the byte order of the source.
 */
const turned = segment(
  0xe1,
  join(text('Exif\0\0MM\0*\0\0\0\b\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0'), of(0, 0, 0, 0)),
)
const jpeg = (...parts: Uint8Array[]) => join(of(0xff, 0xd8), ...parts, of(0xff, 0xd9))

/**
 * The length covers the body alone, not the name. 'crc!' is no real checksum; it passes because
 * the cleaner copies those four bytes without checking them.
 */
const pngChunk = (type: string, body = '') =>
  join(toBigEndian(body.length, 4), text(type + body), text('crc!'))
const png = (...parts: Uint8Array[]) => join(text('\x89PNG\r\n\x1a\n'), ...parts, pngChunk('IEND'))

/**
 * An odd body gets one zero byte behind it that the length doesn't count: 'odd' is stored as
 * length 3 followed by four bytes.
 */
const riffChunk = (type: string, body: Uint8Array) =>
  join(text(type), toLittleEndian(body.length, 4), body, new Uint8Array(body.length % 2))
const webp = (...parts: Uint8Array[]) => {
  const content = join(text('WEBP'), ...parts)
  return join(text('RIFF'), toLittleEndian(content.length, 4), content)
}

/**
 * GIF data come in blocks, each behind its length, and a length of zero ends them.
 */
const blocks = (...parts: string[]) => join(...parts.map((part) => join(of(part.length), text(part))), of(0))
/**
 * The flags 0x80 announce a colour table of 3 · 2 = 6 bytes, which is why the word 'colour' fits.
 */
const gif = (...parts: Uint8Array[]) =>
  join(text('GIF89a'), of(1, 0, 1, 0, 0x80, 0, 0), text('colour'), ...parts, of(0x3b))
const picture = join(of(0x2c, 0, 0, 0, 0, 1, 0, 1, 0, 0), of(2), blocks('pixels'))
const extension = (label: number, ...parts: string[]) => join(of(0x21, label), blocks(...parts))
const loop = extension(0xff, 'NETSCAPE2.0', '\x01\0\0')

describe('a picture loses what names its place', () => {
  // Each row holds a type, a file with the secret inside, and the bytes expected. In a JPEG the
  // new orientation segment comes first, even before JFIF, and an orientation of 1 gets none. In
  // the WebP header 0x1c becomes 0x10: the two metadata bits go, the other one stays.
  test.each([
    [
      'image/jpeg',
      jpeg(jfif, exif(false), segment(0xfe, text(SECRET)), frame, scans),
      jpeg(turned, jfif, frame, scans),
    ],
    ['image/jpeg', join(jpeg(exif(true), frame, scans), text(SECRET)), jpeg(turned, frame, scans)],
    [
      'image/jpeg',
      jpeg(exif(true, 1), segment(0xe2, text(`MPF\0${SECRET}`)), frame, scans),
      jpeg(frame, scans),
    ],
    [
      'image/png',
      join(
        png(
          pngChunk('IHDR', 'size'),
          pngChunk('eXIf', SECRET),
          pngChunk('iTXt', SECRET),
          pngChunk('tRNS', 'a'),
          pngChunk('IDAT', 'pixels'),
        ),
        text(SECRET),
      ),
      png(pngChunk('IHDR', 'size'), pngChunk('tRNS', 'a'), pngChunk('IDAT', 'pixels')),
    ],
    [
      'image/webp',
      join(
        webp(
          riffChunk('VP8X', of(0x1c, 0, 0, 0)),
          riffChunk('VP8 ', text('odd')),
          riffChunk('EXIF', text(SECRET)),
          riffChunk('XMP ', text(SECRET)),
        ),
        text(SECRET),
      ),
      webp(riffChunk('VP8X', of(0x10, 0, 0, 0)), riffChunk('VP8 ', text('odd'))),
    ],
    [
      'image/gif',
      join(
        gif(
          loop,
          extension(0xfe, SECRET),
          extension(0xff, 'XMP DataXMP', SECRET),
          extension(0xf9, 'time'),
          picture,
        ),
        text(SECRET),
      ),
      gif(loop, extension(0xf9, 'time'), picture),
    ],
  ])('%s (%#)', (mime, bytes, clean) => {
    expect(withoutMetadata(bytes, mime)).toEqual(clean)
    // What is cut off might hide something, so it is no picture.
    expect(withoutMetadata(clean.subarray(0, -3), mime)).toBeUndefined()
    // The bytes have to match the stated type; the type alone is not believed.
    expect(withoutMetadata(text('something else'), mime)).toBeUndefined()
  })

  test('and other formats are not touched', () => {
    // AVIF has no cleaner, so `cleanImage` can only draw it anew.
    expect(withoutMetadata(text('ftypavif'), 'image/avif')).toBeUndefined()
  })
})

describe('a picture is posted as the smallest file that names no place', () => {
  // The stubs are global and would otherwise leak into later tests.
  afterEach(() => void vi.unstubAllGlobals())
  const photo = jpeg(jfif, exif(false), frame, scans)
  const clean = jpeg(turned, jfif, frame, scans)

  /** A browser whose canvas writes each type in so many bytes, and PNG for any that it doesn't know. */
  function stubCanvas(sizes: Readonly<Record<string, number>>) {
    vi.stubGlobal('createImageBitmap', async () => ({ width: 9, height: 9, close: () => undefined }))
    const toBlob = (done: (blob: Blob) => void, asked: string) => {
      // Answers with PNG for an unlisted type, as a real canvas does.
      const type = asked in sizes ? asked : 'image/png'
      done(new Blob([new Uint8Array(sizes[type] ?? 1e6)], { type }))
    }
    const createElement = () => ({ toBlob, getContext: () => ({ drawImage: () => undefined }) })
    vi.stubGlobal('document', { createElement })
  }

  // The redrawn file wins when it is a single byte smaller than the cut one; at three times the
  // size the cut one is kept.
  test.each([
    ['drawn anew', clean.length - 1, { compressed: true, file: { size: clean.length - 1 } }],
    ['with its own pixels', 3 * clean.length, { compressed: false, file: { size: clean.length } }],
  ])('%s', async (_, drawnSize, expected) => {
    stubCanvas({ 'image/jpeg': drawnSize })
    const prepared = await cleanImage(new File([photo], 'home.jpg', { type: 'image/jpeg' }))
    expect(prepared).toMatchObject(expected)
  })

  // Holds no metadata, so its cut copy is equally long: 24 bytes. The redrawn JPEG of 7 bytes is
  // smaller and still loses, because its type differs from the one wanted.
  const still = webp(riffChunk('VP8 ', text('even')))
  test.each([
    ['an AVIF as WebP', 'image/avif', text('ftypavif'), { 'image/webp': 5, 'image/jpeg': 7 }, 'webp', 5],
    ['an AVIF as JPEG in Safari', 'image/avif', text('ftypavif'), { 'image/jpeg': 7 }, 'jpeg', 7],
    // A JPEG has no transparency.
    ['a WebP as it is in Safari', 'image/webp', still, { 'image/jpeg': 7 }, 'webp', still.length],
  ])('%s', async (_, type, bytes, sizes, mime, size) => {
    stubCanvas(sizes)
    const { file, ...prepared } = await cleanImage(new File([bytes], 'home', { type }))
    expect([prepared.mime, file.type, file.size]).toEqual([`image/${mime}`, `image/${mime}`, size])
  })
})

// The rows cover a wide film, an upright one, odd sides that are rounded down to even without
// scaling, and a strip whose height would round to 0 but is held at 2.
test.each([
  [1920, 1080, 60, { width: 640, height: 360, frameRate: 24 }],
  [1080, 1920, 30, { width: 360, height: 640, frameRate: 24 }],
  [321, 241, 15, { width: 320, height: 240, frameRate: 15 }],
  [10_000, 3, undefined, { width: 640, height: 2, frameRate: 24 }],
])('a video of %i × %i at %s frames becomes small', (width, height, rate, expected) => {
  const plan = planVideo(width, height, rate)
  expect(plan).toMatchObject(expected)
  // The third row works out at 320 · 240 · 15 · 0.07 = 80,640 and is raised to this floor.
  expect(plan.bitrate).toBeGreaterThanOrEqual(120_000)
  expect(plan.bitrate).toBeLessThanOrEqual(500_000)
})
