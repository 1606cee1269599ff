import { hasOfflineKey } from '#app/session/offlineKeys.ts'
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
import { monad } from '#privacy/confidential/contracts/monad.ts'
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
  readonly older: readonly OlderBalance[]
}

export interface OlderBalance {
  readonly version: ConfidentialVersion
  readonly wrapper: Hex
  readonly balance: LoadedBalance
}

/** All that the screen shows of one token. Null when no version is deployed. */
export async function readOverview(
  owner: ConfidentialOwner,
  { token, native }: ConfidentialToken,
): Promise<Overview | null> {
  const address = owner.account.evmAddress
  if (!address) throw new UserError(protocolT('noAddress'))
  const answers = await Promise.all(
    CONFIDENTIAL_VERSIONS.map((version) => version.deployed().catch(() => false)),
  )
  const [version, ...earlier] = CONFIDENTIAL_VERSIONS.filter((_, at) => answers[at])
  if (!version) return null
  const [registered, wrapper, publicBalance, older] = await Promise.all([
    version.registered(address),
    version.wrapperFor(token),
    readTokenBalance(monad(), address, native ? 'native' : token).catch(() => undefined),
    Promise.all(earlier.map((one) => readOlder(one, owner, token).catch(() => undefined))),
  ])
  const key = registered ? await keyInUse(version, owner) : 'own'
  const isReadable = registered && wrapper && key !== 'missing'
  return {
    version,
    registered,
    key,
    wrapper,
    publicBalance,
    balance: isReadable ? await version.load(owner, wrapper) : undefined,
    older: older.filter((one) => one !== undefined),
  }
}

async function keyInUse(version: ConfidentialVersion, owner: ConfidentialOwner): Promise<Overview['key']> {
  const registration = (await version.registration?.(owner.account.evmAddress)) ?? null
  if (!registration || registrationMatches(registration, await confidentialV2Keys(owner))) return 'own'
  const isAtHand =
    hasOfflineKey(owner.account.evmAddress) &&
    registrationMatches(registration, await confidentialKeysFor(owner))
  return isAtHand ? 'offline' : 'missing'
}

async function readOlder(
  version: ConfidentialVersion,
  owner: ConfidentialOwner,
  token: Hex,
): Promise<OlderBalance | undefined> {
  if (!(await version.registered(owner.account.evmAddress))) return undefined
  const wrapper = await version.wrapperFor(token)
  const balance = wrapper && (await version.load(owner, wrapper))
  return balance && balance.total > 0n ? { version, wrapper, balance } : undefined
}
