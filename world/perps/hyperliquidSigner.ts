/*
 * Recovers the address that signed a Hyperliquid action by rebuilding the typed data that the
 * signer must have hashed. The action's type picks one of two schemes: types with an entry in
 * USER_SIGNED are signed field by field, the others through a hash of action and nonce inside an
 * Agent message.
 */
import { UserSetAbstractionTypes, Withdraw3Types } from '@nktkas/hyperliquid/api/exchange'
import { createL1ActionHash } from '@nktkas/hyperliquid/signing'
import { type Address, type Hex, type TypedDataDefinition, recoverTypedDataAddress, zeroAddress } from 'viem'

export interface SignedAction {
  action: Record<string, unknown> & { type: string }
  nonce: number
  signature: { r: Hex; s: Hex; v: number }
}

const USER_SIGNED: Record<string, object> = {
  withdraw3: Withdraw3Types,
  userSetAbstraction: UserSetAbstractionTypes,
}
const AGENT = [
  { name: 'source', type: 'string' },
  { name: 'connectionId', type: 'bytes32' },
]

/** A request names no sender: a wrong signature simply recovers to somebody without an account. */
export function recoverSigner({ action, nonce, signature: { r, s, v } }: SignedAction): Promise<Address> {
  // An action type without an entry falls to the Agent scheme, so a forgotten entry shows up as a
  // strange address and not as an error.
  const types = USER_SIGNED[action.type]
  const domain = { version: '1', verifyingContract: zeroAddress }
  const signed = types
    ? {
        domain: {
          ...domain,
          name: 'HyperliquidSignTransaction',
          chainId: Number(action['signatureChainId']),
        },
        types,
        primaryType: Object.keys(types)[0],
        message: action,
      }
    : {
        domain: { ...domain, name: 'Exchange', chainId: 1337 },
        types: { Agent: AGENT },
        primaryType: 'Agent',
        message: { source: 'a', connectionId: createL1ActionHash({ action, nonce }) },
      }
  return recoverTypedDataAddress({ ...(signed as TypedDataDefinition), signature: { r, s, v: BigInt(v) } })
}
