// Builds that are installed by hand ask, at most once a day, which version is current. The request says nothing about
// the person or the vault, and no failure is ever shown.

import { passwords } from '#config/deployment/passwords.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import type { KovraPlatform } from '#passwords/session/KovraPlatform.ts'

export interface Update {
  readonly version: string
  readonly url: string
}

export type UpdatePlatform = Pick<KovraPlatform, 'checkUpdates' | 'shell' | 'version' | 'storage'>

interface CheckOptions {
  readonly now?: number
  readonly force?: boolean
  readonly fetchFn?: Fetch | undefined
}

const RECORD_NAME = 'kovra.update.v1'
const DAY_MS = 86_400_000
const MAX_ANSWER = 4096
const DOWNLOAD_SECTIONS: Partial<Record<KovraPlatform['shell'], string>> = {
  desktop: 'desktop',
  android: 'android',
  extension: 'extension',
}

export const isUpdateCheckSupported = ({ checkUpdates, shell }: UpdatePlatform): boolean =>
  checkUpdates === true && shell in DOWNLOAD_SECTIONS

export async function checkForUpdate(
  platform: UpdatePlatform,
  { now = Date.now(), force = false, fetchFn }: CheckOptions = {},
): Promise<Update | undefined> {
  if (!isUpdateCheckSupported(platform)) return undefined
  const record = readRecord(await platform.storage.get(RECORD_NAME).catch(() => undefined))
  let latest = record?.latest
  if (force || !record || now - record.checkedAt >= DAY_MS || record.checkedAt > now) {
    const answer = await fetchLatestVersion(fetchFn)
    latest = answer ?? latest
    if (answer || !record)
      await platform.storage
        .set(RECORD_NAME, JSON.stringify({ checkedAt: now, latest }))
        .catch(() => undefined)
  }
  if (!latest || !isNewer(latest, platform.version)) return undefined
  return { version: latest, url: `${passwords.downloadPage}#${DOWNLOAD_SECTIONS[platform.shell]}` }
}

async function fetchLatestVersion(fetch = serviceFetch.backend): Promise<string | undefined> {
  if (!passwords.versionUrl) return undefined
  try {
    const response = await fetch(passwords.versionUrl, {
      credentials: 'omit',
      cache: 'no-store',
      referrerPolicy: 'no-referrer',
      headers: { accept: 'application/json' },
      signal: AbortSignal.timeout(10_000),
    })
    const text = await response.text()
    return response.ok && text.length <= MAX_ANSWER
      ? asVersion(asRecord(JSON.parse(text))['version'])
      : undefined
  } catch {
    return undefined
  }
}

function readRecord(text: string | null | undefined) {
  const { checkedAt, latest } = asRecord(attempt((): unknown => JSON.parse(text ?? '')))
  return typeof checkedAt === 'number' ? { checkedAt, latest: asVersion(latest) } : undefined
}

const asVersion = (value: unknown) =>
  typeof value === 'string' && /^\d{1,6}\.\d{1,6}\.\d{1,6}$/.test(value) ? value : undefined

/** The running version may carry a note: "0.1.1 (ZELVAR wallet)". */
function isNewer(latest: string, running: string): boolean {
  const own = asVersion(running.trim().split(/[\s(]/)[0])?.split('.')
  if (!own) return false
  const differences = latest.split('.').map((part, at) => Number(part) - Number(own[at]))
  return (differences.find((difference) => difference !== 0) ?? 0) > 0
}
