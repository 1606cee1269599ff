import type { PostMedia } from '#core/social/post/postBlob.ts'
import type { PostManifest } from '#core/social/post/postManifest.ts'

import type { InscribedPost } from './InscribedPost.ts'

export interface DownloadOptions {
  /** In chunks. */
  readonly onProgress?: (done: number, total: number) => void
  readonly signal?: AbortSignal
}

/** The whole post with its media, checked against its record. Throws a sentence for the person. */
export async function downloadPost(
  item: InscribedPost,
  options: DownloadOptions = {},
): Promise<{ manifest: PostManifest; media: PostMedia[] }> {
  throw new Error(`Not built yet: ${item.id} ${typeof options.signal}`)
}
