/** A picture or video as it would be inscribed. */
export interface PreparedMedia {
  readonly file: File
  readonly mime: string
  /** It was encoded anew. */
  readonly compressed: boolean
  /** Why it is not what one might expect, in a sentence for the person. */
  readonly kept?: string
}
