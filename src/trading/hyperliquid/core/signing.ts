// What the key ring signs for Hyperliquid (EIP-712). Trading actions are signed through their hash, so the signer sees
// no order in them; actions that move money or change the account are signed field by field.

import { keccak256, zeroAddress } from 'viem'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type TypedData, fieldsOf, typedData } from '#trading/perps/core/typedData.ts'

import { msgpack } from './msgpack.ts'

export const USER_TYPES = {
  'HyperliquidTransaction:ApproveBuilderFee': fieldsOf(
    'string hyperliquidChain,string maxFeeRate,address builder,uint64 nonce',
  ),
  'HyperliquidTransaction:UserSetAbstraction': fieldsOf(
    'string hyperliquidChain,address user,string abstraction,uint64 nonce',
  ),
  'HyperliquidTransaction:Withdraw': fieldsOf(
    'string hyperliquidChain,string destination,string amount,uint64 time',
  ),
}

export type UserType = keyof typeof USER_TYPES
export type UserAction = Readonly<Record<string, unknown>> & { readonly signatureChainId: string }

const NO_VAULT = Uint8Array.of(0)

export function actionHash(action: object, nonce: number): Hex {
  if (!Number.isSafeInteger(nonce) || nonce < 0) throw new Error('Hyperliquid: bad nonce')
  return keccak256(concatBytes(msgpack(action), toBigEndian(nonce, 8), NO_VAULT))
}

const domainOf = (name: string, chainId: number) => ({
  name,
  version: '1',
  chainId,
  verifyingContract: zeroAddress,
})

export function l1TypedData(action: object, nonce: number, mainnet = true): TypedData {
  return typedData(domainOf('Exchange', 1337), 'Agent', fieldsOf('string source,bytes32 connectionId'), {
    source: mainnet ? 'a' : 'b',
    connectionId: actionHash(action, nonce),
  })
}

export function userTypedData(primaryType: UserType, action: UserAction): TypedData {
  const fields = USER_TYPES[primaryType]
  const picked = fields.map(({ name }) => {
    if (action[name] === undefined) throw new Error(`Hyperliquid: ${primaryType} is missing ${name}`)
    return [name, action[name]] as const
  })
  const domain = domainOf('HyperliquidSignTransaction', Number.parseInt(action.signatureChainId, 16))
  return typedData(domain, primaryType, fields, Object.fromEntries(picked))
}

export function splitSignature(signature: string): { r: Hex; s: Hex; v: number } {
  if (!/^0x[\da-f]{130}$/i.test(signature)) throw new Error('Hyperliquid: unexpected signature length')
  const v = Number.parseInt(signature.slice(130), 16)
  return { r: `0x${signature.slice(2, 66)}`, s: `0x${signature.slice(66, 130)}`, v: v < 27 ? v + 27 : v }
}
