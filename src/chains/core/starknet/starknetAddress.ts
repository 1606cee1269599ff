import { pedersen } from '@scure/starknet'

/** The account contract whose address a key has, deployed or not. */
export const STARKNET_ACCOUNT_CLASS = '0x036078334509b514626504edc9fb252328d1a240e4e948bef8d0c08dff45927f'

const ADDRESS_BOUND = 2n ** 251n - 256n

/** What the account contract is deployed with. */
export function starknetConstructorCalldata(publicKey: bigint): bigint[] {
  return [0n, publicKey, 1n]
}

/** Where the account contract of a Stark public key is deployed. */
export function starknetAddress(publicKey: bigint): string {
  const deployer = 0n
  const contract = hashOnElements([
    BigInt(
      `0x${Array.from('STARKNET_CONTRACT_ADDRESS', (letter) => letter.charCodeAt(0).toString(16)).join('')}`,
    ),
    deployer,
    publicKey,
    BigInt(STARKNET_ACCOUNT_CLASS),
    hashOnElements(starknetConstructorCalldata(publicKey)),
  ])
  return normaliseStarknetAddress(contract % ADDRESS_BOUND)
}

/** "0x" and 64 digits. */
export function normaliseStarknetAddress(address: string | bigint): string {
  const value = BigInt(address)
  if (value < 1n || value >= ADDRESS_BOUND) throw new Error('Not a Starknet address')
  return `0x${value.toString(16).padStart(64, '0')}`
}

function hashOnElements(elements: readonly bigint[]): bigint {
  let hash = 0n
  for (const element of [...elements, BigInt(elements.length)]) hash = BigInt(pedersen(hash, element))
  return hash
}
