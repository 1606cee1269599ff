import { stealthMetaTopic } from '#core/privacy/stealthRegistry.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { exactMailCall, isCallOf } from './mailCalls.ts'

const REFUSAL = "The mail key only publishes this account's own private-receiving address."

/**
 * What the mail key writes to the stealth registry or into its meta topic decides who receives the account's private
 * payments. The key ring derives no stealth meta-address yet, so none is the account's own and both are refused.
 */
export function assertOwnStealthPublication(mailAddress: string, toRegistry: boolean, data: Hex): void {
  if (toRegistry || metaPostsIn(data, mailAddress).length > 0) throw new UserError(REFUSAL)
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
