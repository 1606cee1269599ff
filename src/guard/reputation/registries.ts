// Each source keeps a copy in the store, and never throws.

import { appOrigin } from '#config/deployment/profile.ts'
import { sites } from '#config/deployment/sites.ts'
import { guardKeys } from '#config/storageKeys/guard.ts'
import { DAY_MS } from '#guard/permissions/core/siteGrant.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { kvStore } from '#lib/kvStore.ts'

import { type PhishingIndex, indexPhishingList } from './core/phishingIndex.ts'

const HOUR_MS = 3_600_000
const WEEK_MS = 7 * DAY_MS
const DOMAINS_KEPT = 300

const nothing = () => undefined
const readStored = async (key: string) => asRecord(await kvStore.get(key).catch(nothing))
const isFresh = (at: unknown, lifeMs: number): at is number =>
  typeof at === 'number' && at <= Date.now() && Date.now() - at < lifeMs

async function fetchRegistryJson(url: string, fetch: Fetch): Promise<Record<string, unknown> | undefined> {
  return fetchJson(url, {
    fetch: (input, init) => fetch(input, { ...init, referrerPolicy: 'no-referrer', credentials: 'omit' }),
    headers: { accept: 'application/json, application/rdap+json' },
  }).then(asRecord, nothing)
}

/** Gives `loadPhishingIndex`: the public phishing list, refreshed once a day. */
export function phishingListSource(fetch: Fetch): () => Promise<PhishingIndex | undefined> {
  let held: { index: PhishingIndex; at: number } | undefined
  let loading: Promise<PhishingIndex | undefined> | undefined
  const hold = (list: unknown, at: number) => (held = { index: indexPhishingList(list), at }).index

  async function load() {
    const stored = await readStored(guardKeys.phishingList)
    const hasCopy = Array.isArray(asRecord(stored['list'])['blacklist'])
    if (hasCopy && isFresh(stored['at'], DAY_MS)) return hold(stored['list'], stored['at'])
    const { version, tolerance, fuzzylist, whitelist, blacklist } =
      (await fetchRegistryJson(sites.phishingList, fetch)) ?? {}
    // A stale copy is dated so that the next attempt comes in an hour.
    if (!Array.isArray(blacklist))
      return hasCopy ? hold(stored['list'], Date.now() - DAY_MS + HOUR_MS) : undefined
    const list = { version, tolerance, fuzzylist, whitelist, blacklist }
    await kvStore.set(guardKeys.phishingList, { at: Date.now(), list }).catch(nothing)
    return hold(list, Date.now())
  }

  return async () =>
    held && isFresh(held.at, DAY_MS) ? held.index : (loading ??= load().finally(() => (loading = undefined)))
}

/** By its registry's RDAP service. */
export function domainAgeSource(fetch: Fetch): (domain: string) => Promise<number | undefined> {
  const held = new Map<string, number | undefined>()
  return async (domain) => {
    if (held.has(domain)) return held.get(domain)
    const { at, reg } = asRecord((await readStored(guardKeys.domainAge))[domain])
    let time = typeof reg === 'number' ? reg : undefined
    if (!isFresh(at, WEEK_MS)) {
      const base = await rdapServiceFor(domain.slice(domain.lastIndexOf('.') + 1), fetch)
      const answer = base && (await fetchRegistryJson(`${base}domain/${encodeURIComponent(domain)}`, fetch))
      if (!answer) return undefined
      time = registrationTimeOf(answer)
      await keepRegistration(domain, time)
    }
    held.set(domain, time)
    return time
  }
}

function registrationTimeOf({ events }: Record<string, unknown>): number | undefined {
  return asList(events)
    .map(asRecord)
    .filter(({ eventAction }) => eventAction === 'registration')
    .map(({ eventDate }) => Date.parse(asText(eventDate)))
    .find(Number.isFinite)
}

async function keepRegistration(domain: string, time: number | undefined): Promise<void> {
  const atOf = ([, entry]: [string, unknown]) => Number(asRecord(entry)['at']) || 0
  const add = (stored: unknown) => {
    const entries = Object.entries({ ...asRecord(stored), [domain]: { at: Date.now(), reg: time ?? null } })
    return Object.fromEntries(entries.toSorted((a, b) => atOf(b) - atOf(a)).slice(0, DOMAINS_KEPT))
  }
  await kvStore.update(guardKeys.domainAge, add).catch(nothing)
}

async function rdapServiceFor(tld: string, fetch: Fetch): Promise<string | undefined> {
  const [, addresses] =
    asList((await rdapBootstrap(fetch))['services'])
      .map(asList)
      .find(([tlds]) => asList(tlds).some((one) => asText(one).toLowerCase() === tld)) ?? []
  // The app's own origin serves the local stand-in, over plain http.
  const base = asList(addresses)
    .map(asText)
    .find((address) => address.startsWith('https://') || address.startsWith(`${appOrigin}/`))
  return base?.replace(/\/?$/, '/')
}

async function rdapBootstrap(fetch: Fetch): Promise<Record<string, unknown>> {
  const stored = await readStored(guardKeys.rdapBootstrap)
  const json = isFresh(stored['at'], WEEK_MS)
    ? undefined
    : await fetchRegistryJson(sites.rdapBootstrap, fetch)
  if (!json || !Array.isArray(json['services'])) return asRecord(stored['json'])
  await kvStore.set(guardKeys.rdapBootstrap, { at: Date.now(), json }).catch(nothing)
  return json
}
