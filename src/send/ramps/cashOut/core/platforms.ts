// Where money can be received, by region.

export const CASHOUT_REGIONS = ['eu', 'uk', 'us', 'in', 'cn', 'world'] as const

export type Region = (typeof CASHOUT_REGIONS)[number]

interface KnownPlatform {
  readonly platform: string
  readonly label: string
  readonly regions: readonly Region[]
  /** The payer can take a payment back. */
  readonly reversible?: true
}

/** As Peer's client describes it. */
interface OfferedPlatform {
  readonly platform: string
  readonly currencies: readonly string[]
  readonly requiresIdentityAttestation: boolean
  readonly payeeHint: string
}

export type Platform = KnownPlatform & OfferedPlatform

const WIDE: readonly Region[] = ['eu', 'uk', 'us', 'world']

const CASHOUT_PLATFORMS: readonly KnownPlatform[] = [
  { platform: 'revolut', label: 'Revolut', regions: WIDE },
  { platform: 'wise', label: 'Wise', regions: WIDE },
  { platform: 'paypal', label: 'PayPal', regions: WIDE, reversible: true },
  { platform: 'monzo', label: 'Monzo', regions: ['uk'] },
  { platform: 'venmo', label: 'Venmo', regions: ['us'], reversible: true },
  { platform: 'cashapp', label: 'Cash App', regions: ['us'] },
  { platform: 'zelle', label: 'Zelle', regions: ['us'] },
  { platform: 'chime', label: 'Chime', regions: ['us'] },
  { platform: 'upi', label: 'UPI', regions: ['in'] },
  { platform: 'alipay', label: 'Alipay', regions: ['cn'] },
]

const PREFERRED: Readonly<Record<Region, readonly string[]>> = {
  eu: ['EUR'],
  uk: ['GBP'],
  us: ['USD'],
  in: ['INR'],
  cn: ['CNY'],
  world: ['USD', 'EUR'],
}

const ZONES: readonly (readonly [RegExp, Region])[] = [
  [/^Europe\/(London|Belfast)$/, 'uk'],
  [/^Europe\//, 'eu'],
  [/^(America\/|US\/|Pacific\/Honolulu$)/, 'us'],
  [/^Asia\/(Kolkata|Calcutta)$/, 'in'],
  [/^Asia\/(Shanghai|Chongqing|Urumqi)$/, 'cn'],
]

export const isReversible = (platform: string): boolean =>
  CASHOUT_PLATFORMS.some((known) => known.platform === platform && known.reversible)

export const platformLabel = (platform: string): string =>
  CASHOUT_PLATFORMS.find((known) => known.platform === platform)?.label ?? platform

export const regionOfTimeZone = (zone = ''): Region =>
  ZONES.find(([names]) => names.test(zone))?.[1] ?? 'world'

export function regionalPlatforms(region: Region, offered: readonly OfferedPlatform[]): Platform[] {
  return CASHOUT_PLATFORMS.flatMap((known) => {
    const offer = offered.find(({ platform }) => platform === known.platform)
    return offer && known.regions.includes(region) ? [{ ...offer, ...known }] : []
  })
}

/** The chosen one if it is here, else the first that needs no identity attestation. */
export const selectedPlatform = (platforms: readonly Platform[], chosen?: string): Platform | undefined =>
  platforms.find(({ platform }) => platform === chosen) ??
  platforms.find((one) => !one.requiresIdentityAttestation) ??
  platforms[0]

export const preferredCurrency = (region: Region, currencies: readonly string[]): string =>
  PREFERRED[region].find((code) => currencies.includes(code)) ?? currencies[0] ?? ''
