import { hasOfflineKey } from '#app/session/offlineKeys.ts'
import { monad } from '#chains/evm/monad.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type {
  ConfidentialOwner,
  ConfidentialVersion,
  LoadedBalance,
} from '#privacy/confidential/ConfidentialVersion.ts'
import type { ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'
import { CONFIDENTIAL_VERSIONS } from '#privacy/confidential/confidentialVersions.ts'
import { freshRead } from '#privacy/confidential/contracts/freshRead.ts'
import { registrationMatches } from '#privacy/confidential/contracts/registrations.ts'
import { confidentialKeysFor, confidentialV2Keys } from '#privacy/confidential/keys.ts'
import { protocolT } from '#privacy/confidential/protocolTexts.ts'

export interface Overview {
  /** The newest version that is deployed. */
  readonly version: ConfidentialVersion
  readonly registered: boolean
  /** Whose key is registered: the wallet's, or an offline one that is at hand or has yet to be entered. */
  readonly key: 'own' | 'offline' | 'missing'
  readonly wrapper: Hex | null
  /** `undefined` while nobody can tell. */
  readonly publicBalance: bigint | undefined
  readonly balance: LoadedBalance | undefined
  /** The account was turned on in an earlier version: any coin may still have a balance there. */
  readonly hasEarlier: boolean
  readonly older: readonly OlderBalance[]
}

/** With a balance that money can go into and out of. */
export type MovableOverview = Overview & { wrapper: Hex; balance: LoadedBalance }

export const isMovable = (overview: Overview): overview is MovableOverview =>
  overview.wrapper !== null && overview.balance !== undefined

export interface OlderBalance {
  readonly version: ConfidentialVersion
  readonly wrapper: Hex
  /** Absent while it takes an offline key that isn't at hand. */
  readonly balance?: LoadedBalance
}

/** Null when no version is deployed. */
export async function readOverview(
  owner: ConfidentialOwner,
  { token, native }: ConfidentialToken,
): Promise<Overview | null> {
  const address = owner.account.evmAddress
  if (!address) throw new UserError(protocolT('noAddress'))
  const [version, ...earlier] = await deployedVersions()
  if (!version) return null
  const [registered, wrapper, publicBalance, former] = await Promise.all([
    freshRead(() => version.registered(address)),
    version.wrapperFor(token),
    readTokenBalance(monad(), address, native ? 'native' : token).catch(() => undefined),
    Promise.all(earlier.map((one) => one.registered(address).catch(() => false))),
  ])
  const older = earlier
    .filter((_, at) => former[at])
    .map((one) => readOlder(one, owner, token).catch(() => undefined))
  const key = registered ? await keyInUse(version, owner) : 'own'
  const isReadable = registered && wrapper && key !== 'missing'
  return {
    version,
    registered,
    key,
    wrapper,
    publicBalance,
    balance: isReadable ? await version.load(owner, wrapper) : undefined,
    hasEarlier: former.some(Boolean),
    older: (await Promise.all(older)).filter((one) => one !== undefined),
  }
}

/** The newest first. Throws while that one can't be told: nobody should turn on an older version for want of an answer. */
async function deployedVersions(): Promise<ConfidentialVersion[]> {
  const answers = await Promise.allSettled(CONFIDENTIAL_VERSIONS.map((version) => version.deployed()))
  const newest = answers.find((answer) => answer.status === 'rejected' || answer.value)
  if (newest?.status === 'rejected') throw newest.reason
  return CONFIDENTIAL_VERSIONS.filter((_, at) => {
    const answer = answers[at]
    return answer?.status === 'fulfilled' && answer.value
  })
}

async function keyInUse(version: ConfidentialVersion, owner: ConfidentialOwner): Promise<Overview['key']> {
  const registration = (await version.registration?.(owner.account.evmAddress)) ?? null
  if (!registration || registrationMatches(registration, await confidentialV2Keys(owner))) return 'own'
  const isAtHand =
    hasOfflineKey(owner.account.evmAddress) &&
    registrationMatches(registration, await confidentialKeysFor(owner, version.version === 2 ? 2 : 3))
  return isAtHand ? 'offline' : 'missing'
}

async function readOlder(
  version: ConfidentialVersion,
  owner: ConfidentialOwner,
  token: Hex,
): Promise<OlderBalance | undefined> {
  const wrapper = await version.wrapperFor(token)
  if (!wrapper) return undefined
  if ((await keyInUse(version, owner)) === 'missing') return { version, wrapper }
  const balance = await version.load(owner, wrapper)
  return balance.total > 0n ? { version, wrapper, balance } : undefined
}
