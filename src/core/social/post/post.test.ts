/*
 * Covers the blob format in both directions and the splitting of a post's text into tokens. Small
 * helpers build blobs by hand, so the reader can be given manifests that the encoder would refuse
 * to write. The refusal tests compare messages, which shows that the intended check stopped the
 * blob.
 */
import { describe, expect, test } from 'vitest'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { POST_MAX_BYTES, decodePost, encodePost, readPostHeader } from './postBlob.ts'
import { tokenizePostText } from './tokenizePostText.ts'

/**
 * `length` can be given apart from the manifest, to claim more bytes than there are.
 */
const framed = (manifest: Uint8Array, length = manifest.length) =>
  concatBytes(utf8ToBytes('ZKP1'), toBigEndian(length, 4), manifest)
/**
 * The defaults make a valid post, so a failure comes from the field that a case overrides.
 */
const withFields = (fields: object) =>
  framed(utf8ToBytes(JSON.stringify({ v: 1, text: 'a', media: [], createdAt: 0, ...fields })))
const withEntry = (fields: object) => withFields({ media: [{ mime: 'image/png', size: 1, ...fields }] })

describe('a blob', () => {
  const media = [
    { name: 'é🙂.png', bytes: Uint8Array.of(1, 2), mime: 'image/png' },
    { mime: 'audio/ogg', bytes: Uint8Array.of(3) },
  ]
  // The fields stand in another order than in the manifest, and the text ends in a lone surrogate,
  // which UTF-8 can't hold.
  const blob = encodePost({ lens: '7', createdAt: 5, media, text: '"\n\ud800' })

  test('has fixed bytes, whatever the order of the input', () => {
    // JSON.stringify writes the lone surrogate as an escape, so it survives. The second entry has
    // no name, and its key is left out altogether.
    const manifest = String.raw`{"v":1,"text":"\"\n\ud800","media":[{"mime":"image/png","size":2,"name":"é🙂.png"},{"mime":"audio/ogg","size":1}],"createdAt":5,"lens":"7"}`
    expect(blob).toEqual(concatBytes(framed(utf8ToBytes(manifest)), Uint8Array.of(1, 2, 3)))
  })

  test('gives its media back without copying them', () => {
    const post = decodePost(blob)
    expect(post.media).toStrictEqual(media)
    expect(post.media[1]?.bytes.buffer).toBe(blob.buffer)
  })

  test('with a byte more or less has a header, but is no post', () => {
    // The manifest is whole in both cases, so the header can be read; only the exact media size
    // tells them from a post.
    for (const bytes of [blob.subarray(0, -1), concatBytes(blob, Uint8Array.of(0))]) {
      expect(readPostHeader(bytes).manifest.lens).toBe('7')
      expect(() => decodePost(bytes)).toThrow('media bytes do not match the manifest')
    }
  })

  test('may have the longest text or none, and loses unknown fields', () => {
    // Each emoji is two UTF-16 units, so 10,000 of them make exactly the limit of 20,000.
    const text = '🙂'.repeat(10_000)
    expect(decodePost(withFields({ text, html: '<b>' })).manifest).toEqual({
      v: 1,
      text,
      media: [],
      createdAt: 0,
    })
    expect(decodePost(encodePost({ text: '', media, createdAt: 0 })).media).toHaveLength(2)
  })

  test('is not written empty or too large', () => {
    expect(() => encodePost({ text: '', createdAt: 0 })).toThrow('empty post')
    // The media alone fill the limit, and the header and manifest push the total over it. The
    // excess is too small to show in one decimal.
    const film = { mime: 'video/mp4', bytes: new Uint8Array(POST_MAX_BYTES) }
    expect(() => encodePost({ text: '', media: [film], createdAt: 0 })).toThrow(
      'Too large to inscribe: 64.0 MB, the limit is 64 MB',
    )
  })

  // The quoted 0xff is JSON in form but not valid UTF-8, so its reason shows that decoding is
  // strict. A replacement character would have parsed as a string and failed later, as 'manifest'.
  test.each([
    ['too short', blob.subarray(0, 7)],
    ['not a ZELVAR post', blob.subarray(1)],
    ['manifest length', framed(new Uint8Array())],
    ['manifest length', framed(new Uint8Array(), 131_073)],
    ['manifest is cut off', framed(new Uint8Array(), 10)],
    ['manifest is not JSON', framed(Uint8Array.of(0x22, 0xff, 0x22))],
    ['manifest', framed(utf8ToBytes('null'))],
    ['version', withFields({ v: 2 })],
    ['text', withFields({ text: 'a'.repeat(20_001) })],
    ['media list', withFields({ media: Array.from({ length: 9 }) })],
    ['createdAt', withFields({ createdAt: 1.5 })],
    ['media entry', withFields({ media: [null] })],
    ['media type', withEntry({ mime: 'image/svg+xml' })],
    ['media size', withEntry({ size: 0 })],
    ['media name', withEntry({ name: '../a' })],
    ['media name', withEntry({ name: 'a\\b' })],
    ['media name', withEntry({ name: 'a\tb' })],
    ['empty post', withFields({ text: '' })],
    ['lens reference', withFields({ lens: '' })],
  ])('is unreadable: %s (%#)', (reason, bytes) => {
    // The anchors keep a short reason such as 'manifest' from matching 'manifest length'.
    expect(() => readPostHeader(bytes)).toThrow(new RegExp(`^Not a readable post: ${reason}$`))
  })
})

describe('tokens', () => {
  const evm = `0x${'aB'.repeat(20)}`
  const solana = 'So11111111111111111111111111111111111111112'

  test('are cashtags, addresses and what lies between', () => {
    expect(tokenizePostText(`$btc2 (${evm}) $${solana}`)).toEqual([
      { kind: 'cashtag', text: '$btc2', symbol: 'BTC2' },
      { kind: 'text', text: ' (' },
      { kind: 'evm', text: evm, address: evm },
      { kind: 'text', text: ') $' },
      { kind: 'solana', text: solana, address: solana },
    ])
  })

  // In turn: a letter, a digit or a dollar sign before the tag, one letter, eleven letters, digits
  // alone, and addresses with something attached to either end.
  test.each(['a$ETH', '1$ETH', '$$ETH', '$E', '$ABCDEFGHIJK', '$12', `a${evm}`, `${evm}0`, `${solana}11`])(
    '%s holds none',
    (text) => {
      expect(tokenizePostText(text)).toEqual([{ kind: 'text', text }])
    },
  )
})
