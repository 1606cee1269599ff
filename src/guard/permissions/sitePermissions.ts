// Each read and write starts from the stored record, which every tab shares.

import { create } from 'zustand'

import { onWipe } from '#app/session/sessionHooks.ts'
import { guardKeys } from '#config/storageKeys/guard.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

import {
  DEFAULT_DAILY_CAP_USD,
  type GrantedSite,
  type SiteGrant,
  type Spends,
  clampDailyCap,
  isGrantLevel,
  isSiteGrant,
  isSpends,
  newSiteGrant,
  patchGrant,
  spendsOfDay,
} from './core/siteGrant.ts'

export type GrantDefaults = Pick<SiteGrant, 'level' | 'dailyCapUsd'>

export interface ConnectChoice extends GrantDefaults {
  readonly allowApprovals: boolean
  readonly onlyChain: string | undefined
}

export interface PermissionsRecord {
  readonly grants: Readonly<Record<string, SiteGrant>>
  /** When the person revoked a site, by grant key. */
  readonly revoked: Readonly<Record<string, number>>
  /** What sites had spent when their grants ended, by origin. It still counts if they come back within a day. */
  readonly spent: Readonly<Record<string, Spends>>
  readonly defaults: GrantDefaults | undefined
}

type Change = (record: PermissionsRecord) => PermissionsRecord

/** A mirror for screens, which keep it current with `followPermissions`. */
export const useSitePermissionsStore = create<PermissionsRecord>(() => ({
  grants: {},
  revoked: {},
  spent: {},
  defaults: undefined,
}))

/** Changes that storage refused. They are replayed over every read, so a revoke or a spend holds in this tab. */
const unsaved: Change[] = []
const forgetUnsaved = () => void unsaved.splice(0)

function loadPermissions(): PermissionsRecord {
  const stored = attempt(() => JSON.parse(localStorage.getItem(guardKeys.sitePermissions) ?? '') as unknown)
  const { grants, revoked, spent, defaults } = asRecord(stored)
  const { level, dailyCapUsd } = asRecord(defaults)
  const record: PermissionsRecord = {
    grants: Object.fromEntries(
      Object.entries(asRecord(grants)).flatMap(([key, grant]) =>
        isSiteGrant(grant) && grant.key === key ? [[key, grant]] : [],
      ),
    ),
    revoked: asRecord(revoked) as Record<string, number>,
    spent: Object.fromEntries(
      Object.entries(asRecord(spent)).flatMap(([key, spends]) => (isSpends(spends) ? [[key, spends]] : [])),
    ),
    defaults: isGrantLevel(level) ? { level, dailyCapUsd: clampDailyCap(dailyCapUsd) } : undefined,
  }
  return unsaved.reduce((changed, change) => change(changed), record)
}

/** False when the change could not be stored, which the person must be told. `change` must be pure. */
function updatePermissions(change: Change): boolean {
  const record = change(loadPermissions())
  let isSaved = true
  try {
    localStorage.setItem(guardKeys.sitePermissions, JSON.stringify(record))
    forgetUnsaved()
  } catch {
    isSaved = false
    unsaved.push(change)
    onWipe(forgetUnsaved)
  }
  useSitePermissionsStore.setState(record)
  return isSaved
}

/** Keeps the mirror up with other tabs, until the returned function is called. */
export function followPermissions(): () => void {
  const reload = () => useSitePermissionsStore.setState(loadPermissions())
  const onStorage = ({ key }: StorageEvent) => {
    if (key === null || key === guardKeys.sitePermissions) reload()
  }
  reload()
  addEventListener('storage', onStorage)
  return () => removeEventListener('storage', onStorage)
}

export const grantOf = (key: string): SiteGrant | undefined => loadPermissions().grants[key]

export function defaultGrantChoice(): ConnectChoice {
  const { level, dailyCapUsd } = loadPermissions().defaults ?? {
    level: 'view',
    dailyCapUsd: DEFAULT_DAILY_CAP_USD,
  }
  return { level, dailyCapUsd, allowApprovals: level === 'full', onlyChain: undefined }
}

export function setGrantDefaults({ level, dailyCapUsd }: GrantDefaults): boolean {
  return updatePermissions((record) => ({
    ...record,
    defaults: { level, dailyCapUsd: clampDailyCap(dailyCapUsd) },
  }))
}

/** On a connect: replaces the site's grant and lifts its revocation. */
export function grantSite(site: GrantedSite, choice: ConnectChoice = defaultGrantChoice()): boolean {
  const { level, dailyCapUsd, onlyChain } = choice
  const allowApprovals = choice.allowApprovals || level === 'full'
  const now = Date.now()
  const grant = newSiteGrant(
    { ...site, level, dailyCapUsd, allowApprovals, chains: onlyChain ? [onlyChain] : [] },
    now,
  )
  return updatePermissions((record) => ({
    ...record,
    grants: { ...record.grants, [site.key]: { ...grant, spends: spendsOf(record, site) } },
    revoked: without(record.revoked, site.key),
  }))
}

/** A connected site without a grant gets the default one, unless the person revoked it. */
export function ensureGrant(site: GrantedSite): SiteGrant | undefined {
  const stored = loadPermissions()
  if (site.key in stored.grants || site.key in stored.revoked) return stored.grants[site.key]
  const now = Date.now()
  const fresh = newSiteGrant({ ...site, ...stored.defaults, legacy: true }, now)
  const grant = { ...fresh, spends: spendsOf(stored, site) }
  updatePermissions((record) =>
    site.key in record.revoked ? record : { ...record, grants: { [site.key]: grant, ...record.grants } },
  )
  return grant
}

/** Does nothing for a site without a grant. */
export function changeSiteGrant(key: string, change: (grant: SiteGrant) => SiteGrant): boolean {
  return updatePermissions((record) => {
    const grant = record.grants[key]
    if (!grant) return record
    const changed = change(grant)
    const { spends } = changed
    const others = grantsOfSite(record, grant).map((one) => [one.key, { ...one, spends }] as const)
    return { ...record, grants: { ...record.grants, ...Object.fromEntries(others), [key]: changed } }
  })
}

export function updateSiteGrant(key: string, patch: Partial<SiteGrant>): boolean {
  return changeSiteGrant(key, (grant) => patchGrant(grant, patch))
}

/** A recorded revocation keeps the site from getting a grant again until it connects anew. */
export function revokeSiteGrant(key: string, recordRevocation = true): boolean {
  const now = Date.now()
  return updatePermissions((record) => {
    const grant = record.grants[key]
    const ended = grant && { [grant.origin]: grant.spends }
    return {
      ...record,
      grants: without(record.grants, key),
      spent: spentAt(now, { ...record.spent, ...ended }),
      revoked: recordRevocation ? { ...record.revoked, [key]: now } : record.revoked,
    }
  })
}

/** One for each way and session in which a site is connected. All have spent the same. */
const grantsOfSite = ({ grants }: PermissionsRecord, { origin }: GrantedSite) =>
  Object.values(grants).filter((grant) => grant.origin === origin)

/** What a new grant begins with. */
function spendsOf(record: PermissionsRecord, site: GrantedSite): Spends {
  // A site can claim "constructor" as its address.
  const ended = new Map(Object.entries(record.spent))
  return grantsOfSite(record, site)[0]?.spends ?? ended.get(site.origin) ?? []
}

function spentAt(now: number, spent: PermissionsRecord['spent']): PermissionsRecord['spent'] {
  const ofToday = Object.entries(spent).map(([key, spends]) => [key, spendsOfDay(spends, now)] as const)
  return Object.fromEntries(ofToday.filter(([, spends]) => spends.length > 0))
}

export function without<Value>(record: Readonly<Record<string, Value>>, key: string): Record<string, Value> {
  const { [key]: _, ...rest } = record
  return rest
}
