// Each read and write starts from the stored record, which every tab shares.

import { create } from 'zustand'

import { onWipe } from '#app/session/sessionHooks.ts'
import { guardKeys } from '#config/storageKeys/guard.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

import {
  DEFAULT_DAILY_CAP_USD,
  type GrantedSite,
  type SiteGrant,
  type Spend,
  clampDailyCap,
  isGrantLevel,
  isSiteGrant,
  isSpend,
  newSiteGrant,
  patchGrant,
  spendsOfDay,
  spentTodayUsd,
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
  /** Of the last 24 hours, also of sites that have left. */
  readonly spends: readonly Spend[]
  readonly defaults: GrantDefaults | undefined
}

type Change = (record: PermissionsRecord) => PermissionsRecord

/** A mirror for screens, which keep it current with `followPermissions`. */
export const useSitePermissionsStore = create<PermissionsRecord>(() => ({
  grants: {},
  revoked: {},
  spends: [],
  defaults: undefined,
}))

/** Changes that storage refused. They are replayed over every read, so a revoke or a spend holds in this tab. */
const unsaved: Change[] = []
const forgetUnsaved = () => void unsaved.splice(0)

function loadPermissions(): PermissionsRecord {
  const stored = attempt(() => JSON.parse(localStorage.getItem(guardKeys.sitePermissions) ?? '') as unknown)
  const { grants, revoked, spends, defaults } = asRecord(stored)
  const { level, dailyCapUsd } = asRecord(defaults)
  const record: PermissionsRecord = {
    grants: Object.fromEntries(
      Object.entries(asRecord(grants)).flatMap(([key, grant]) =>
        isSiteGrant(grant) && grant.key === key ? [[key, grant]] : [],
      ),
    ),
    revoked: asRecord(revoked) as Record<string, number>,
    spends: asList(spends).filter(isSpend),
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
    grants: { ...record.grants, [site.key]: grant },
    revoked: without(record.revoked, site.key),
  }))
}

/** A connected site without a grant gets the default one, unless the person revoked it. */
export function ensureGrant(site: GrantedSite): SiteGrant | undefined {
  const stored = loadPermissions()
  if (site.key in stored.grants || site.key in stored.revoked) return stored.grants[site.key]
  const grant = newSiteGrant({ ...site, ...stored.defaults, legacy: true }, Date.now())
  updatePermissions((record) =>
    site.key in record.revoked ? record : { ...record, grants: { [site.key]: grant, ...record.grants } },
  )
  return grant
}

/** Does nothing for a site without a grant. */
export function updateSiteGrant(key: string, patch: Partial<SiteGrant>): boolean {
  return changeSiteGrant(key, (grant) => patchGrant(grant, patch))
}

export function changeSiteGrant(key: string, change: (grant: SiteGrant) => SiteGrant): boolean {
  return updatePermissions((record) => {
    const grant = record.grants[key]
    return grant ? { ...record, grants: { ...record.grants, [key]: change(grant) } } : record
  })
}

/** In the last 24 hours, in whatever connections. */
export const spentBy = (site: Pick<GrantedSite, 'origin'>): number =>
  spentTodayUsd(loadPermissions().spends, site, Date.now())

export function addSpend(spend: Spend): boolean {
  return updatePermissions((record) => ({
    ...record,
    spends: [...spendsOfDay(record.spends, spend.at), spend],
  }))
}

/** Gives back what was never sent. */
export function dropSpend({ site, at, usd }: Spend): boolean {
  return updatePermissions((record) => {
    const index = record.spends.findIndex((one) => one.site === site && one.at === at && one.usd === usd)
    return index < 0 ? record : { ...record, spends: record.spends.toSpliced(index, 1) }
  })
}

/** A recorded revocation keeps the site from getting a grant again until it connects anew. */
export function revokeSiteGrant(key: string, recordRevocation = true): boolean {
  const now = Date.now()
  return updatePermissions((record) => ({
    ...record,
    grants: without(record.grants, key),
    revoked: recordRevocation ? { ...record.revoked, [key]: now } : record.revoked,
  }))
}

export function without<Value>(record: Readonly<Record<string, Value>>, key: string): Record<string, Value> {
  const { [key]: _, ...rest } = record
  return rest
}
