import { type CurvePoint, joinPedersen, pedersen, pedersenPart } from './pedersen.ts'
import { feltToHex, normalizeStarknetAddr, STARKNET_ADDRESS_BOUND } from './starknetAddressText.ts'

/** The account contract whose address a key has, deployed or not. */
export const STARKNET_ACCOUNT_CLASS_HASH =
  '0x036078334509b514626504edc9fb252328d1a240e4e948bef8d0c08dff45927f'

export function starknetConstructorCalldata(publicKey: bigint): bigint[] {
  return [0n, publicKey, 1n]
}

// An address hashes the text "STARKNET_CONTRACT_ADDRESS", the deployer 0, the key, the class and the hash of the calldata.
// What comes before the key is the same for all.
const BEFORE_KEY = 0x2fded809d413d52f262acd526c5c64d42a20f8295e87773f781c6febdbbdb84n
const CALLDATA_BEFORE_KEY = 0x49ee3eba8c1600700ee1b87eb599f16716b0b1022947733551fde4050ca6804n

let fixedParts: Record<'beforeKey' | 'calldataBeforeKey' | 'accountClass', CurvePoint> | undefined

/** Where the account contract of a Stark public key is deployed. */
export function starknetAddress(publicKey: bigint): string {
  fixedParts ??= {
    beforeKey: pedersenPart(0, BEFORE_KEY),
    calldataBeforeKey: pedersenPart(0, CALLDATA_BEFORE_KEY),
    accountClass: pedersenPart(1, BigInt(STARKNET_ACCOUNT_CLASS_HASH)),
  }
  const key = pedersenPart(1, publicKey)
  const calldata = hashedOn(joinPedersen(fixedParts.calldataBeforeKey, key), 1n, 3n)
  const withKey = pedersenPart(0, joinPedersen(fixedParts.beforeKey, key))
  const contract = hashedOn(joinPedersen(withKey, fixedParts.accountClass), calldata, 5n)
  return normalizeStarknetAddr(feltToHex(contract % STARKNET_ADDRESS_BOUND))
}

/** A list's hash ends with the length of the list. */
function hashedOn(start: bigint, ...elements: readonly bigint[]): bigint {
  return elements.reduce(pedersen, start)
}
