import type { PostMedia } from '#core/social/post/postBlob.ts'
import type { Hex } from '#lib/encoding/hex.ts'

export interface ResumedPost {
  readonly text: string
  readonly ref?: Hex | undefined
  readonly media?: readonly PostMedia<string>[] | undefined
  readonly author?: Hex | undefined
}

/** Names an unfinished post by its contents. */
export function resumeKey(post: ResumedPost): string {
  throw new Error(`Not built yet: ${post.text}`)
}

/** When the post was first tried, in unix seconds: with it a retry has the same bytes, and goes on where it stopped. */
export function resumeCreatedAt(key: string, now: number = Math.floor(Date.now() / 1000)): number {
  throw new Error(`Not built yet: ${key} ${now}`)
}

/** After the post is published. Without a key all are forgotten. */
export function forgetResume(key?: string): void {
  throw new Error(`Not built yet: ${key}`)
}
