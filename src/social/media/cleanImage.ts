import type { PreparedMedia } from './PreparedMedia.ts'

/** Encodes a picture anew, without the place and device that its file names. Throws when it can't be. */
export async function cleanImage(file: File): Promise<PreparedMedia> {
  throw new Error(`Not built yet: ${file.name}`)
}
