// When unfinished posts were first tried. Only with the same time in its bytes does a retry find its chunks on chain.

import { sha256 } from '@noble/hashes/sha2.js'

import { socialKeys } from '#config/storageKeys/social.ts'
import type { PostMedia } from '#core/social/post/postBlob.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { type Hex, bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

export interface ResumedPost {
  readonly text: string
  readonly ref?: Hex | undefined
  readonly media?: readonly PostMedia<string>[] | undefined
  readonly author?: Hex | undefined
}

type Entry = readonly [key: string, createdAt: number]

const RESUME_MAX_AGE = 14 * 86_400
const RESUME_MAX_ENTRIES = 16

/** What the browser refused to store. It counts over the stored list while the page is open. */
const unsaved = { entries: [] as readonly Entry[], removed: new Set<string>() }

/** Names an unfinished post by its contents. */
export function resumeKey({ text, ref, media = [], author }: ResumedPost): string {
  const files = media.map(({ mime, bytes }) => `${mime}:${bytesToHex(sha256(bytes))}`)
  const named = JSON.stringify([text, ref ?? '', ...files, author?.toLowerCase() ?? ''])
  return bytesToHex(sha256(utf8ToBytes(named)))
}

/** When the post was first tried, in unix seconds. From then on it has that time for two weeks. */
export function resumeCreatedAt(key: string, now: number = Math.floor(Date.now() / 1000)): number {
  const entries = read(now)
  const found = entries.find(([known]) => known === key)
  if (found) return found[1]
  write([[key, now], ...entries].slice(0, RESUME_MAX_ENTRIES) as Entry[])
  return now
}

/** After the post is published. Without a key all are forgotten. */
export function forgetResume(key?: string): void {
  const entries = read(Math.floor(Date.now() / 1000))
  const gone = entries.filter(([known]) => key === undefined || known === key)
  write(
    entries.filter((entry) => !gone.includes(entry)),
    gone.map(([known]) => known),
  )
}

function read(now: number): Entry[] {
  const stored = attempt((): unknown => JSON.parse(localStorage.getItem(socialKeys.resume) ?? ''))
  const isValid = (entry: unknown): entry is Entry => {
    const [key, createdAt] = asList(entry)
    if (typeof key !== 'string' || !/^[0-9a-f]{64}$/.test(key) || !Number.isInteger(createdAt)) return false
    const at = createdAt as number
    return at > 0 && at <= now && now - at < RESUME_MAX_AGE
  }
  const added = unsaved.entries.filter(isValid)
  const isOutdated = ([key]: Entry) =>
    unsaved.removed.has(key) || added.some(([unsavedKey]) => unsavedKey === key)
  const kept = asList(asRecord(stored)['entries'])
    .filter(isValid)
    .filter((entry) => !isOutdated(entry))
  return [...kept, ...added].toSorted(([, one], [, other]) => other - one).slice(0, RESUME_MAX_ENTRIES)
}

function write(entries: readonly Entry[], removed: readonly string[] = []): void {
  try {
    if (entries.length === 0) localStorage.removeItem(socialKeys.resume)
    else localStorage.setItem(socialKeys.resume, JSON.stringify({ entries }))
    unsaved.entries = []
    unsaved.removed.clear()
  } catch {
    unsaved.entries = entries
    for (const key of removed) unsaved.removed.add(key)
    for (const [key] of entries) unsaved.removed.delete(key)
  }
}
