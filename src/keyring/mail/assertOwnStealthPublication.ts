import { encodeFunctionData } from 'viem'

import { STEALTH_REGISTRY_ABI } from '#core/privacy/stealth/stealthContracts.ts'
import { type MetaPostEntry, encodeMetaPost, stealthMetaTopic } from '#core/privacy/stealth/stealthRecords.ts'
import { STEALTH_SCHEME_HYBRID } from '#core/privacy/stealth/stealthSchemes.ts'
import type { SignerContext } from '#keyring/worker/context.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { exactMailCall, isCallOf } from './mailCalls.ts'

const REFUSAL = "The mail key only publishes this account's own private-receiving address."

/**
 * What the mail key writes to the stealth registry or into its meta topic decides who receives the account's private
 * payments, and it signs without asking. So it writes the account's own meta-addresses there, byte for byte, or nothing.
 */
export async function assertOwnStealthPublication(
  context: SignerContext,
  accountId: string,
  mailAddress: string,
  toRegistry: boolean,
  data: Hex,
): Promise<void> {
  const published = toRegistry ? [data] : metaPostsIn(data, mailAddress)
  if (published.length === 0) return
  // Loaded only here, since ordinary mail needs no ML-KEM in this signer.
  const { ownStealthMeta } = await import('#keyring/privacy/stealthKeys.ts')
  const own = await context.borrow(accountId, ownStealthMeta)
  const allowed = toRegistry ? registrationOf(own) : bytesTo0x(encodeMetaPost(own))
  if (published.some((bytes) => bytes.toLowerCase() !== allowed)) throw new UserError(REFUSAL)
}

/** The one call that the registry may get; none for an account without the hybrid scheme. */
function registrationOf(own: readonly MetaPostEntry[]): Hex | undefined {
  const hybrid = own.find(({ schemeId }) => schemeId === STEALTH_SCHEME_HYBRID)
  if (!hybrid) return undefined
  const args = [hybrid.schemeId, bytesTo0x(hybrid.meta)] as const
  return encodeFunctionData({ abi: STEALTH_REGISTRY_ABI, functionName: 'registerKeys', args })
}

/** The payloads that a call of the mail contract files under the address's meta topic. */
function metaPostsIn(data: Hex, mailAddress: string): readonly Hex[] {
  if (!isCallOf(['post', 'postMany'], data)) return []
  const call = exactMailCall(data)
  const topic = stealthMetaTopic(mailAddress)
  if (call?.functionName === 'post') return call.args[0] === topic ? [call.args[1]] : []
  if (call?.functionName === 'postMany') return call.args[1].filter((_, at) => call.args[0][at] === topic)
  throw new UserError(REFUSAL)
}
