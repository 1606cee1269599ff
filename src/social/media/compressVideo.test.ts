/*
 * Builds a tiny WebM in memory with a place written into its title, then prepares it twice through
 * `compressVideo` with the clock moved in between. Equal output shows that no time of preparation
 * gets into the file, and the absent title shows that the tags are left behind.
 */
import { BufferTarget, EncodedPacket, EncodedVideoPacketSource, Output, WebMOutputFormat } from 'mediabunny'
import { afterEach, expect, test, vi } from 'vitest'

import { compressVideo } from './compressVideo.ts'

afterEach(() => void vi.useRealTimers())

/** Half a second that no player shows, but that can be copied. */
async function film(): Promise<File> {
  const output = new Output({ format: new WebMOutputFormat(), target: new BufferTarget() })
  const source = new EncodedVideoPacketSource('vp8')
  output.addVideoTrack(source)
  output.setMetadataTags({ title: '38.7223 -9.1393' })
  await output.start()
  const config = { codec: 'vp8', codedWidth: 64, codedHeight: 48 }
  for (const at of [0, 1, 2])
    await source.add(
      new EncodedPacket(Uint8Array.of(at, 1, 2, 3), at === 0 ? 'key' : 'delta', at / 6, 1 / 6),
      {
        decoderConfig: config,
      },
    )
  await output.finalize()
  return new File([output.target.buffer as ArrayBuffer], 'sea.webm', { type: 'video/webm' })
}

test('a video prepared again gives the same bytes, without its tags: an upload goes on after a reload', async () => {
  const picked = await film()
  // The title has to be readable in the source, or its absence from the result would prove
  // nothing.
  expect(await picked.text()).toContain('38.7223')
  const prepare = async () => {
    const { file } = await compressVideo(picked, () => undefined, new AbortController().signal)
    return file.text()
  }
  // Only `Date` is faked; timers stay real, so asynchronous work can go on.
  vi.useFakeTimers({ toFake: ['Date'], now: 1_800_000_000_000 })
  const first = await prepare()
  vi.setSystemTime(1_800_000_777_000)
  expect(await prepare()).toBe(first)
  expect(first).not.toContain('38.7223')
})
