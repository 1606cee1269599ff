import { POST_MEDIA_MAX, POST_MIME_TYPES } from '#core/social/post/postManifest.ts'
import type { PreparedMedia } from '#social/media/PreparedMedia.ts'

export interface Attachment {
  readonly key: number
  /** As it was picked: it may name the place where it was taken. */
  readonly picked: File
  /** How far its preparation has come, from 0 to 1. */
  readonly preparing?: number | undefined
  /** Freed of place and device. */
  readonly prepared?: PreparedMedia | undefined
  /** Why there is no smaller file, or none at all. */
  readonly note?: string | undefined
  /** The person wants it posted as it was picked. */
  readonly asPicked: boolean
}

/** What is posted for it. Nothing while it is prepared, and for one that can't be cleaned until the person decides. */
export function fileOf({ picked, prepared, asPicked }: Attachment): File | undefined {
  return asPicked ? picked : prepared?.file
}

/** Sound has nothing to prepare. */
export const isPrepared = ({ type }: File): boolean => /^(?:image|video)\//.test(type)

/** The first files that fit, and the names of those that a post can't hold. */
export function pickFiles(files: readonly File[], attached: number): { fit: File[]; refused: string[] } {
  const fit: File[] = []
  const refused: string[] = []
  for (const file of files) {
    if (fit.length + attached >= POST_MEDIA_MAX) break
    if (file.size > 0 && POST_MIME_TYPES.some((type) => type === file.type)) fit.push(file)
    else refused.push(file.name)
  }
  return { fit, refused }
}
