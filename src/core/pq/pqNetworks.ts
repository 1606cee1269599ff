import { parseEther, parseGwei } from 'viem/utils'

import { UserError } from '#lib/UserError.ts'

import type { PqKeyRole } from './pqPublicKey.ts'

export type PqNetwork = 'monad' | 'ethereum'

export interface PqNetworkConfig {
  readonly chainId: number
  readonly rootRole: PqKeyRole
  readonly hotRole: PqKeyRole
  /** The most that the key ring signs for. */
  readonly maxFeePerGas: bigint
  readonly maxPriorityFeePerGas: bigint
  readonly maxCallGas: bigint
}

export const PQ_NETWORKS: Readonly<Record<PqNetwork, PqNetworkConfig>> = {
  monad: {
    chainId: 143,
    rootRole: 'monad-root',
    hotRole: 'monad-hot',
    maxFeePerGas: parseGwei('2000'),
    maxPriorityFeePerGas: parseGwei('2000'),
    maxCallGas: 8_000_000n,
  },
  ethereum: {
    chainId: 1,
    rootRole: 'ethereum-root',
    hotRole: 'ethereum-hot',
    maxFeePerGas: parseGwei('100'),
    maxPriorityFeePerGas: parseGwei('5'),
    maxCallGas: 3_000_000n,
  },
}

/**
 * What the main account should keep when it pays money into its post-quantum account: it submits each payment out of that one,
 * a swap too, and on dearer days.
 */
export const PQ_PAYER_KEEPS: Readonly<Record<PqNetwork | 'solana', bigint>> = {
  monad: parseEther('0.3'),
  ethereum: parseEther('0.005'),
  solana: 35_000_000n,
}

export const PQ_MAX_VERIFICATION_GAS = 1_000_000n
export const PQ_MAX_PRE_VERIFICATION_GAS = 500_000n
/** How far ahead of its clock the key ring lets an operation expire. */
export const PQ_OP_MAX_TTL_S = 3600

/** C10 weakens as its 2^18 FORS keys are reused: after this many signatures the contracts refuse an everyday key. */
export const PQ_HOT_KEY_MAX_USES = 65_536
export const PQ_HOT_KEY_WARN_USES = 60_000

export function pqNetworkConfig(network: string): PqNetworkConfig {
  if (!Object.hasOwn(PQ_NETWORKS, network))
    throw new UserError('Refusing to sign: unknown post-quantum network')
  return PQ_NETWORKS[network as PqNetwork]
}
