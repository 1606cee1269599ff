import { type Hex, encodeFunctionData, getAddress } from 'viem'

import type { EvmCall } from '#chains/evm/examineCall.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import type { GrumpkinPoint } from '#core/privacy/confidential/grumpkin.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'

import { registryV1Abi, registryV2Abi } from './confidentialAbis.ts'
import { registryAddress } from './registrations.ts'

export function registerKeyV1({ x, y }: GrumpkinPoint): EvmCall {
  const data = encodeFunctionData({ abi: registryV1Abi, functionName: 'register', args: [x, y] })
  return { to: registryAddress(1), data }
}

export function registerKeys(version: 2 | 3, { tag, kemPublicKey }: ConfidentialKeys): EvmCall {
  const args = [tag, bytesTo0x(kemPublicKey)] as const
  return {
    to: registryAddress(version),
    data: encodeFunctionData({ abi: registryV2Abi, functionName: 'register', args }),
  }
}

export function createWrapper(version: 1 | 2 | 3, token: Hex): EvmCall {
  const args = [getAddress(token)] as const
  return {
    to: registryAddress(version),
    data: encodeFunctionData({ abi: registryV2Abi, functionName: 'create', args }),
  }
}
