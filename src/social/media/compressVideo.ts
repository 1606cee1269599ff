/*
 * Turns a picked video into a small one, or at least into a copy without its tags. `compressVideo`
 * tries the targets in order through `encode`, and falls back to `stripped`, which copies the
 * packets unchanged. Both open the file with `withInput` and write through `convert`, which
 * refuses a result that lacks a track. The abort signal is passed down the whole way and checked
 * around the long steps, so a stop is not mistaken for a failed encoding.
 */
import type { ConversionOptions, Input } from 'mediabunny'

import { UserError, isUserError } from '#lib/UserError.ts'

import { planVideo } from './planVideo.ts'
import { type PreparedMedia, staysOut } from './PreparedMedia.ts'
import { t } from './texts.ts'

/**
 * Bits per second, for sound that `encode` mixes down to one channel.
 */
const AUDIO_BITRATE = 40_000
const KEY_FRAME_SECONDS = 5
/**
 * Enough packets to estimate the frame rate without reading a long film to its end.
 */
const MEASURED_PACKETS = 120
/** A result that is hardly smaller is not worth its losses. */
const NO_GAIN = 0.95

/**
 * The order counts: WebM is tried only when MP4 gave no file or failed with an unexpected error.
 */
const TARGETS = [
  { mime: 'video/mp4', video: 'avc', audio: 'aac' },
  { mime: 'video/webm', video: 'vp9', audio: 'opus' },
] as const
type Target = (typeof TARGETS)[number]

/**
 * One that can't be encoded only loses its metadata. Throws "Stopped." once `signal` is aborted, and with the code
 * `STAYS_OUT` when the metadata can't go.
 */
export async function compressVideo(
  file: File,
  onProgress: (fraction: number) => void,
  signal: AbortSignal,
): Promise<PreparedMedia> {
  if (!('VideoEncoder' in globalThis && 'VideoDecoder' in globalThis))
    return stripped(file, t('noCodecs'), signal)
  // Holds the reason of the latest attempt. If MP4 throws and WebM then gives 'cannotEncode', the
  // person reads the sentence for 'cannotEncode'.
  let reason = t('failed')
  for (const target of TARGETS) {
    assertWanted(signal)
    try {
      const result = await encode(file, target, onProgress, signal)
      // Another codec would find no video track either, so the loop ends here.
      if (result === 'noTrack') return await stripped(file, t(result), signal)
      // The strings that `encode` returns are also keys in `texts.ts`, so a new one needs a
      // sentence there. A file of 10,000,000 bytes counts as compressed only below 9,500,000;
      // otherwise the stripped copy is returned and no further target is tried.
      if (typeof result === 'string') reason = t(result)
      else if (result.size < file.size * NO_GAIN) return { file: result, mime: target.mime, compressed: true }
      else return await stripped(file, t('smallAlready'), signal)
    } catch (error) {
      // An abort may surface as some error of the library. Checked first, it becomes "Stopped."
      // and doesn't start the next target.
      assertWanted(signal)
      // `stripped` is awaited inside this `try`, so its `STAYS_OUT` error lands here too and has
      // to pass through.
      if (isUserError(error)) throw error
      console.warn('[social] video compression failed', target.mime, String(error))
      reason = t('failed')
    }
  }
  return stripped(file, reason, signal)
}

/** The small video, or why there is none. */
async function encode(
  file: File,
  { mime, video, audio }: Target,
  onProgress: (fraction: number) => void,
  signal: AbortSignal,
): Promise<File | 'noTrack' | 'cannotEncode' | 'empty'> {
  const { Quality } = await import('mediabunny')
  return withInput(file, async (input) => {
    const track = await input.getPrimaryVideoTrack()
    if (!track) return 'noTrack'
    // A failed measurement is no reason to give up: without a rate `planVideo` assumes 24 frames
    // per second.
    const stats = await track.computePacketStats(MEASURED_PACKETS).catch(() => undefined)
    const [displayWidth, displayHeight] = [await track.getDisplayWidth(), await track.getDisplayHeight()]
    // For 1920 × 1080 at 60 frames the plan is 640 × 360 at 24, with 640 · 360 · 24 · 0.07 =
    // 387,072 bits per second.
    const { bitrate, ...shape } = planVideo(displayWidth, displayHeight, stats?.averagePacketRate)
    const result = await convert(
      input,
      mime,
      {
        copy: false,
        video: {
          ...shape,
          codec: video,
          quality: new Quality({ bitrate }),
          fit: 'contain',
          keyFrameInterval: KEY_FRAME_SECONDS,
          alpha: 'discard',
          forceTranscode: true,
        },
        audio: {
          codec: audio,
          quality: new Quality({ bitrate: AUDIO_BITRATE }),
          numberOfChannels: 1,
          forceTranscode: true,
        },
      },
      signal,
      onProgress,
    )
    return result ?? 'cannotEncode'
  })
}

/** The same pictures and sound in a new file: places and devices are named in tags and tracks beside them. */
async function stripped(file: File, kept: string, signal: AbortSignal): Promise<PreparedMedia> {
  // WebM stays WebM; any other type, or none, is copied into an MP4.
  const mime = file.type === 'video/webm' ? file.type : 'video/mp4'
  const copied = await withInput(file, (input) =>
    convert(input, mime, { copy: { mode: 'forced', shiftTolerance: Infinity } }, signal),
  ).catch((error: unknown) => {
    // A stop during the copy must not be reported as metadata that can't be removed.
    assertWanted(signal)
    throw staysOut(error)
  })
  if (!copied || copied === 'empty') throw staysOut()
  return { file: copied, mime, compressed: false, kept }
}

/** Nothing when the file would lose its pictures or its sound. */
async function convert(
  input: Input,
  mime: 'video/mp4' | 'video/webm',
  options: Pick<ConversionOptions, 'copy' | 'video' | 'audio'>,
  signal: AbortSignal,
  onProgress?: (fraction: number) => void,
): Promise<File | 'empty' | undefined> {
  const { BufferTarget, Conversion, Mp4OutputFormat, Output, WebMOutputFormat } = await import('mediabunny')
  const format =
    mime === 'video/mp4' ? new Mp4OutputFormat({ fastStart: 'in-memory' }) : new WebMOutputFormat()
  const target = new BufferTarget()
  const conversion = await Conversion.init({
    ...options,
    input,
    output: new Output({ format, target }),
    tracks: 'primary',
    // Prepared again after a reload it has to give the same bytes, or an upload could not go on.
    tags: { creationTime: null },
    showWarnings: false,
  })
  const { isValid, discardedTracks, utilizedTracks } = conversion
  // One discarded track is enough to refuse, so a film whose sound can't be carried over is not
  // returned silent.
  if (!isValid || discardedTracks.length > 0 || utilizedTracks.length === 0) return undefined

  if (onProgress) conversion.onProgress = (fraction) => onProgress(Math.min(1, Math.max(0, fraction)))
  const cancel = () => void conversion.cancel()
  signal.addEventListener('abort', cancel, { once: true })
  try {
    // An aborted signal doesn't fire its event again, so an abort during the import or `init` is
    // noticed only by this check.
    assertWanted(signal)
    await conversion.execute()
    assertWanted(signal)
  } finally {
    // The same signal serves several conversions in turn; each takes its own listener away.
    signal.removeEventListener('abort', cancel)
  }
  const { buffer } = target
  if (!buffer?.byteLength) return 'empty'
  // The name is fixed, so that of the picked file doesn't travel along.
  return new File([buffer], mime === 'video/mp4' ? 'video.mp4' : 'video.webm', { type: mime })
}

async function withInput<Result>(file: File, work: (input: Input) => Promise<Result>): Promise<Result> {
  const { ALL_FORMATS, BlobSource, Input: Opened } = await import('mediabunny')
  const input = new Opened({ source: new BlobSource(file), formats: ALL_FORMATS })
  try {
    // Without `await` the input would be disposed of while `work` is still reading from it.
    return await work(input)
  } finally {
    input.dispose()
  }
}

function assertWanted(signal: AbortSignal): void {
  if (signal.aborted) throw new UserError(t('stopped'), { code: 'stopped' })
}
