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
  readonly spends: Spends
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
  readonly allowApprovals?: true | undefined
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
    spends: [],
    ...(legacy && { legacy }),
  }
}

export function clampDailyCap(value: unknown): number {
  const cap = Number(value)
  return Number.isFinite(cap) && cap >= 0
    ? Math.min(Math.round(cap), MAX_DAILY_CAP_USD)
    : DEFAULT_DAILY_CAP_USD
}

export interface Spend {
  readonly at: number
  readonly usd: number
  /** Nothing has left for it yet that the wallet knows of. */
  readonly allowed?: Allowance
}
export type Spends = readonly Spend[]

/** What a site may take later. It counts on the day that it was allowed. */
export interface Allowance {
  /** From `allowanceId`. */
  readonly id: string
  /** In base units, as text. */
  readonly amount: string
}

interface AllowanceKey {
  /** Whoever connects in another way may only claim to be the same site. */
  readonly grantKey: string
  readonly network: string
  readonly owner: string
  /** The contract that keeps it: the token itself, or Permit2. */
  readonly keeper: string | undefined
  readonly token: string
  readonly spender: string
}

export const allowanceId = ({ grantKey, network, owner, keeper, token, spender }: AllowanceKey): string =>
  [grantKey, network, owner, keeper, token, spender].join('|').toLowerCase()

/** What a call takes through one allowance. */
export interface Draw {
  readonly id: string
  readonly amount: bigint
  readonly usd: number
  /** What the network says of the allowance. */
  readonly left: bigint
}

const isAmount = (usd: number) => Number.isFinite(usd) && usd > 0
export const spendsOfDay = (spends: Spends, now: number): Spends =>
  spends.filter(({ at }) => at <= now && now - at < DAY_MS)

export function spentTodayUsd({ spends }: Pick<SiteGrant, 'spends'>, now: number): number {
  return spendsOfDay(spends, now).reduce((sum, { usd }) => (isAmount(usd) ? sum + usd : sum), 0)
}

export function recordSpend(grant: SiteGrant, usd: number, now: number, allowed?: Allowance): SiteGrant {
  const spend = { at: now, usd, ...(allowed && { allowed }) }
  // A new allowance takes the place of the earlier one, of which some may have been taken.
  const before = spendsOfDay(grant.spends, now).map((one) =>
    allowed && one.allowed?.id === allowed.id ? { ...one, allowed: { id: '', amount: '0' } } : one,
  )
  return { ...grant, spends: [...before, ...(isAmount(usd) ? [spend] : [])] }
}

/**
 * How much of a call was counted when its allowance was given, and the spends without that part of the allowance. Once
 * the network shows less of it, the rest has been taken; more is an allowance that somebody else was given.
 */
export function drawOn(spends: Spends, draw: Draw | undefined, now: number): { spends: Spends; usd: number } {
  const today = spendsOfDay(spends, now)
  const at = today.findLastIndex(({ allowed }) => draw && allowed?.id === draw.id)
  const { allowed, ...spend } = today[at] ?? { at: now, usd: 0 }
  const counted = BigInt(allowed?.amount ?? 0)
  if (!draw || !allowed || draw.left === 0n || draw.left > counted) return { spends: today, usd: 0 }
  const drawn = draw.amount < draw.left ? draw.amount : draw.left
  const rest = draw.left - drawn
  const restUsd = spend.usd * shareOf(rest, counted)
  const parts = [
    { ...spend, usd: spend.usd - restUsd },
    ...(rest > 0n ? [{ ...spend, usd: restUsd, allowed: { ...allowed, amount: String(rest) } }] : []),
  ]
  return { spends: today.toSpliced(at, 1, ...parts), usd: draw.usd * shareOf(drawn, draw.amount) }
}

const shareOf = (part: bigint, whole: bigint) => Number(part) / Number(whole)

export const isGrantExpired = (grant: SiteGrant, now: number): boolean => now >= grant.expiresAt

/** A grant that the person has changed is no longer a legacy one. */
export function patchGrant({ legacy: _, ...grant }: SiteGrant, patch: Partial<SiteGrant>): SiteGrant {
  const patched = { ...grant, ...patch }
  return { ...patched, dailyCapUsd: clampDailyCap(patched.dailyCapUsd) }
}

export function applyResolution(
  grant: SiteGrant,
  { needs }: { readonly needs: { readonly renew?: true; readonly addChain?: string } },
  resolution: RequestResolution | undefined,
  now: number,
): SiteGrant {
  if (!resolution?.reauthed) return grant
  const { setLevel, setCap, allowApprovals } = resolution
  return patchGrant(grant, {
    ...(needs.renew && { expiresAt: now + GRANT_DAYS * DAY_MS }),
    ...(needs.addChain &&
      !allowsChain(grant, needs.addChain) && { chains: [...grant.chains, needs.addChain] }),
    ...(setLevel && { level: setLevel }),
    ...(setCap !== undefined && { dailyCapUsd: setCap }),
    ...(allowApprovals && { allowApprovals }),
  })
}

export const allowsChain = ({ chains }: SiteGrant, id: string): boolean =>
  chains.length === 0 || chains.includes(id)

export const isGrantLevel = (value: unknown): value is GrantLevel =>
  GRANT_LEVELS.some((level) => level === value)

export function isSiteGrant(value: unknown): value is SiteGrant {
  if (!isRecord(value)) return false
  const { key, transport, origin, name = '', level, dailyCapUsd, allowApprovals, chains, spends } = value
  const isText = (one: unknown) => typeof one === 'string'
  return (
    [key, origin, name].every(isText) &&
    TRANSPORTS.some((one) => one === transport) &&
    isGrantLevel(level) &&
    dailyCapUsd === clampDailyCap(dailyCapUsd) &&
    typeof allowApprovals === 'boolean' &&
    [value['createdAt'], value['expiresAt']].every(Number.isFinite) &&
    Array.isArray(chains) &&
    chains.every(isText) &&
    isSpends(spends)
  )
}

export const isSpends = (value: unknown): value is Spends =>
  Array.isArray(value) &&
  value.every(
    (spend) =>
      isRecord(spend) &&
      [spend['at'], spend['usd']].every(Number.isFinite) &&
      (spend['allowed'] === undefined || isAllowance(spend['allowed'])),
  )

const isAllowance = (value: unknown): value is Allowance =>
  isRecord(value) && typeof value['id'] === 'string' && /^\d+$/.test(String(value['amount']))
