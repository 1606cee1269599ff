import type { Hex } from '#lib/encoding/hex.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import type { ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'
import { registrationMatches, v3Registration } from '#privacy/confidential/contracts/registrations.ts'
import { confidentialKeysFor } from '#privacy/confidential/keys.ts'
import { version3 } from '#privacy/confidential/v3/version3.ts'

/** "off" without a private balance, "locked" while its offline key isn't at hand. */
export type OwnBalance = 'off' | 'locked' | 'ready'

export async function readOwnBalance(owner: ConfidentialOwner): Promise<OwnBalance> {
  const registration = await v3Registration(owner.account.evmAddress)
  if (!registration) return 'off'
  return registrationMatches(registration, await confidentialKeysFor(owner)) ? 'ready' : 'locked'
}

export interface Funds {
  readonly state: OwnBalance
  readonly wrapper: Hex | null
  /** What is held of the chosen token; only where the balance can be read. */
  readonly total?: bigint
}

export async function readFunds(owner: ConfidentialOwner, { token }: ConfidentialToken): Promise<Funds> {
  const [state, wrapper] = await Promise.all([readOwnBalance(owner), version3.wrapperFor(token)])
  if (state !== 'ready') return { state, wrapper }
  return { state, wrapper, total: wrapper ? (await version3.load(owner, wrapper)).total : 0n }
}
