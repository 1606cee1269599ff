// Who can have a hidden balance, and where it is kept. These are a node's answers.

import { type Abi, getAddress, isAddressEqual, zeroAddress } from 'viem'
import { getCode, readContract } from 'viem/actions'

import { confidentialRegistries, knownV3Wrappers } from '#config/deployment/confidential.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import type { GrumpkinPoint } from '#core/privacy/confidential/grumpkin.ts'
import { bytesTo0x, type Hex } from '#lib/encoding/hex.ts'
import type { ConfidentialRegistration } from '#privacy/confidential/ConfidentialVersion.ts'

import { registryV1Abi, registryV2Abi, registryV3Abi } from './confidentialAbis.ts'
import { monadClient } from './monad.ts'

type Version = 1 | 2 | 3

const registry = <const RegistryAbi extends Abi>(version: Version, abi: RegistryAbi) => ({
  address: registryAddress(version),
  abi,
})

/** Throws where the version isn't deployed: call it after `isDeployed`. */
export function registryAddress(version: Version): Hex {
  const address = confidentialRegistries[version]
  if (address === '') throw new Error(`Version ${version} of confidential balances has no registry.`)
  return address
}

/** False also when that can't be read. */
export async function isDeployed(version: Version): Promise<boolean> {
  const address = confidentialRegistries[version]
  return address !== '' && hasCode(address).catch(() => false)
}

export async function v1KeyOf(address: string): Promise<GrumpkinPoint | null> {
  const [x, y] = await readContract(monadClient(), {
    ...registry(1, registryV1Abi),
    functionName: 'keyOf',
    args: [getAddress(address)],
  })
  return x === 0n && y === 0n ? null : { x, y }
}

export async function v2Registration(address: string): Promise<ConfidentialRegistration | null> {
  const [tag, kemKey] = await readContract(monadClient(), {
    ...registry(2, registryV2Abi),
    functionName: 'keyOf',
    args: [getAddress(address)],
  })
  return tag === 0n ? null : { tag, kemKey }
}

export async function v3Registration(address: string): Promise<ConfidentialRegistration | null> {
  const asked = { ...registry(3, registryV3Abi), args: [getAddress(address)] } as const
  const [[tag, kemKey], [, token, floor]] = await Promise.all([
    readContract(monadClient(), { ...asked, functionName: 'keyOf' }),
    readContract(monadClient(), { ...asked, functionName: 'accountOf' }),
  ])
  if (tag === 0n) return null
  return { tag, kemKey, bearer: isAddressEqual(token, zeroAddress) ? null : { token, floor } }
}

export function registrationMatches(
  registration: ConfidentialRegistration | null,
  { tag, kemPublicKey }: ConfidentialKeys,
): boolean {
  return registration?.tag === tag && registration.kemKey.toLowerCase() === bytesTo0x(kemPublicKey)
}

export async function wrapperFor(version: Version, token: Hex): Promise<Hex | null> {
  const known = version === 3 && knownV3Wrappers.find((one) => isAddressEqual(one.token, token))
  if (known) return (await hasCode(known.wrapper)) ? known.wrapper : null
  const wrapper = await readContract(monadClient(), {
    ...registry(version, registryV2Abi),
    functionName: 'wrappers',
    args: [token],
  })
  return isAddressEqual(wrapper, zeroAddress) ? null : wrapper
}

async function hasCode(address: Hex): Promise<boolean> {
  const code = await getCode(monadClient(), { address })
  return code !== undefined && code !== '0x'
}
