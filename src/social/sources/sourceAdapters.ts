/*
 * Keeps the list of networks that have an adapter and finds them by id. The guard and the lookup
 * both read that list, so a new entry is accepted at once wherever ids are checked.
 */
import { blueskyAdapter } from './adapters/blueskyAdapter.ts'
import { farcasterAdapter } from './adapters/farcasterAdapter.ts'
import { mastodonAdapter } from './adapters/mastodonAdapter.ts'
import { nostrAdapter } from './adapters/nostrAdapter.ts'
import { xAdapter } from './adapters/xAdapter.ts'
import type { SourceAdapter } from './SourceAdapter.ts'
import type { SourceId } from './SourcePost.ts'

/** In the order in which they are offered. */
export const SOURCE_ADAPTERS: readonly SourceAdapter[] = [
  blueskyAdapter,
  mastodonAdapter,
  farcasterAdapter,
  nostrAdapter,
  xAdapter,
]

export const isSourceId = (value: unknown): value is SourceId =>
  SOURCE_ADAPTERS.some(({ id }) => id === value)

/**
 * Throws for an unknown id, so check outside strings with `isSourceId` first.
 */
export function sourceAdapter(id: string): SourceAdapter {
  const adapter = SOURCE_ADAPTERS.find((one) => one.id === id)
  if (!adapter) throw new Error(`unknown source ${id}`)
  return adapter
}

/**
 * Lens is answered before the lookup, which would throw for it.
 */
export const sourceDisplayName = (id: SourceId | 'lens'): string =>
  id === 'lens' ? 'Lens' : sourceAdapter(id).name
