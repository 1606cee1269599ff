import type { PreparedMedia } from './PreparedMedia.ts'

/** Makes a video small. `onProgress` gets 0 to 1. Throws "Stopped." once `signal` is aborted. */
export async function compressVideo(
  file: File,
  onProgress: (fraction: number) => void,
  signal: AbortSignal,
): Promise<PreparedMedia> {
  throw new Error(`Not built yet: ${file.name} ${typeof onProgress} ${signal.aborted}`)
}
