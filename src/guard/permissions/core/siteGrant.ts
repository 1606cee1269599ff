import { isRecord } from '#lib/isRecord.ts'

export const DAY_MS = 86_400_000
export const GRANT_DAYS = 30
export const DEFAULT_DAILY_CAP_USD = 200
export const MAX_DAILY_CAP_USD = 1_000_000_000
const MAX_GRANT_DAYS = 365

/** The in-app browser, WalletConnect, the extension. */
const TRANSPORTS = ['app', 'wc', 'ext'] as const
export type Transport = (typeof TRANSPORTS)[number]

export const GRANT_LEVELS = ['view', 'trade', 'full'] as const
export type GrantLevel = (typeof GRANT_LEVELS)[number]

export interface GrantedSite {
  readonly key: string
  readonly transport: Transport
  readonly origin: string
  /** Only WalletConnect gives it. */
  readonly originVerified?: boolean | undefined
  readonly name?: string | undefined
}

export interface SiteGrant extends GrantedSite {
  readonly level: GrantLevel
  readonly dailyCapUsd: number
  readonly allowApprovals: boolean
  /** Empty means every network. */
  readonly chains: readonly string[]
  readonly createdAt: number
  readonly expiresAt: number
  /** Made without the person, for a site that was connected and had no grant. */
  readonly legacy?: true
}

type GrantTerms = Partial<Pick<SiteGrant, 'level' | 'dailyCapUsd' | 'allowApprovals' | 'chains' | 'legacy'>>

/** The person's answers to one pending request. */
export interface RequestResolution {
  /** Confirmed with the password or a passkey. */
  readonly reauthed: boolean
  /** The address of a site that failed the reputation check was checked. */
  readonly repAck?: boolean | undefined
  readonly fingerprint?: string | undefined
  readonly setLevel?: GrantLevel | undefined
  readonly setCap?: number | undefined
  readonly allowApprovals?: boolean | undefined
  readonly at: number
}

/** `id` is the site's origin, or the topic of a WalletConnect session. */
export const grantKeyOf = (transport: Transport, id: string): string => `${transport}|${id}`

export function newSiteGrant(
  fields: GrantedSite & GrantTerms & { expiryDays?: number },
  now: number,
): SiteGrant {
  const {
    key,
    transport,
    origin,
    originVerified,
    name,
    legacy,
    level = 'view',
    expiryDays = GRANT_DAYS,
  } = fields
  return {
    key,
    transport,
    origin,
    ...(originVerified !== undefined && { originVerified }),
    ...(name && { name }),
    level,
    dailyCapUsd: clampDailyCap(fields.dailyCapUsd),
    allowApprovals: fields.allowApprovals ?? level === 'full',
    chains: [...new Set(fields.chains)],
    createdAt: now,
    expiresAt: now + Math.min(MAX_GRANT_DAYS, Math.max(1, expiryDays)) * DAY_MS,
    ...(legacy && { legacy }),
  }
}

export function clampDailyCap(value: unknown): number {
  const cap = Number(value)
  return Number.isFinite(cap) && cap >= 0
    ? Math.min(Math.round(cap), MAX_DAILY_CAP_USD)
    : DEFAULT_DAILY_CAP_USD
}

/** What a site was allowed to take, whatever connection it used. */
export interface Spend {
  /** Its origin. */
  readonly site: string
  readonly at: number
  readonly usd: number
}

export const spendsOfDay = (spends: readonly Spend[], now: number): readonly Spend[] =>
  spends.filter(({ at }) => at <= now && now - at < DAY_MS)

export const spentTodayUsd = (
  spends: readonly Spend[],
  { origin }: Pick<GrantedSite, 'origin'>,
  now: number,
): number => spendsOfDay(spends, now).reduce((sum, { site, usd }) => (site === origin ? sum + usd : sum), 0)

export const isGrantExpired = (grant: SiteGrant, now: number): boolean => now >= grant.expiresAt

/** A grant that the person has changed is no longer a legacy one. */
export function patchGrant({ legacy: _, ...grant }: SiteGrant, patch: Partial<SiteGrant>): SiteGrant {
  const patched = { ...grant, ...patch }
  return { ...patched, dailyCapUsd: clampDailyCap(patched.dailyCapUsd) }
}

/** What a request lacks in its site's grant, and the person may change with it. */
export interface GrantNeeds {
  readonly renew?: true
  readonly addChain?: string
  readonly upgrade?: true
  readonly allowApprovals?: true
  readonly overCap?: true
}

export function applyResolution(
  grant: SiteGrant,
  { needs }: { readonly needs: GrantNeeds },
  resolution: RequestResolution | undefined,
  now: number,
): SiteGrant {
  if (!resolution?.reauthed) return grant
  const { setLevel, setCap, allowApprovals } = resolution
  return patchGrant(grant, {
    ...(needs.renew && { expiresAt: now + GRANT_DAYS * DAY_MS }),
    ...(needs.addChain &&
      !allowsChain(grant, needs.addChain) && { chains: [...grant.chains, needs.addChain] }),
    ...(needs.upgrade && setLevel && { level: setLevel }),
    ...((needs.upgrade || needs.overCap) && setCap !== undefined && { dailyCapUsd: setCap }),
    ...(needs.allowApprovals && allowApprovals && { allowApprovals }),
  })
}

export const allowsChain = ({ chains }: SiteGrant, id: string): boolean =>
  chains.length === 0 || chains.includes(id)

export const isGrantLevel = (value: unknown): value is GrantLevel =>
  GRANT_LEVELS.some((level) => level === value)

export function isSiteGrant(value: unknown): value is SiteGrant {
  if (!isRecord(value)) return false
  const { key, transport, origin, name = '', level, dailyCapUsd, allowApprovals, chains } = value
  const isText = (one: unknown) => typeof one === 'string'
  return (
    [key, origin, name].every(isText) &&
    TRANSPORTS.some((one) => one === transport) &&
    isGrantLevel(level) &&
    dailyCapUsd === clampDailyCap(dailyCapUsd) &&
    typeof allowApprovals === 'boolean' &&
    [value['createdAt'], value['expiresAt']].every(Number.isFinite) &&
    Array.isArray(chains) &&
    chains.every(isText)
  )
}

export const isSpend = (value: unknown): value is Spend =>
  isRecord(value) &&
  typeof value['site'] === 'string' &&
  [value['at'], value['usd']].every(Number.isFinite) &&
  Number(value['usd']) > 0
