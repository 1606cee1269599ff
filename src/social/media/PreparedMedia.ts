import { UserError } from '#lib/UserError.ts'

import { t } from './texts.ts'

/** A picture or video as it would be inscribed. Nothing in it names a place or a device any more. */
export interface PreparedMedia {
  readonly file: File
  readonly mime: string
  /** It was encoded anew. */
  readonly compressed: boolean
  /** Why it wasn't, in a sentence for the person. */
  readonly kept?: string
}

/** The file can't be freed of its metadata, so it is posted only if the person chooses the original. */
export const STAYS_OUT = 'stays-out'

export const staysOut = (cause?: unknown): UserError =>
  new UserError(t('staysOut'), { code: STAYS_OUT, cause })
