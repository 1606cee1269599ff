import { type Address, encodeFunctionData, zeroAddress } from 'viem'
import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { nowSeconds } from '#chains/evm/nowSeconds.ts'
import { V4_CONTRACTS } from '#config/deployment/liquidity.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { PoolToken } from '#defi/liquidity/poolTokens.ts'
import type { LiquidityStep } from '#defi/liquidity/liquiditySteps.ts'

import { PERMIT2_ABI } from './core/v4Abi.ts'
import { v4StepT as t } from './stepTexts.ts'

const PERMIT_SECONDS = 1800
/** A permit that ends sooner might not outlast the deposit's way into a block. */
const RENEW_WITHIN_SECONDS = 120

/** Lets the position manager take exactly the amount, through Permit2. Each step is skipped when it isn't needed. */
export function permit2Steps(
  chain: ChainDescriptor,
  owner: Address,
  { currency, symbol }: PoolToken,
  amount: bigint,
): LiquidityStep[] {
  if (currency === zeroAddress || amount <= 0n) return []
  const { permit2, positionManager } = V4_CONTRACTS
  const permit = async () => {
    const [[allowed, expiration], now] = await Promise.all([
      readContract(evmClient(chain), {
        abi: PERMIT2_ABI,
        address: permit2,
        functionName: 'allowance',
        args: [owner, currency, positionManager],
      }),
      nowSeconds(chain),
    ])
    if (allowed >= amount && expiration > now + RENEW_WITHIN_SECONDS) return undefined
    const args = [currency, positionManager, amount, now + PERMIT_SECONDS] as const
    return { to: permit2, data: encodeFunctionData({ abi: PERMIT2_ABI, functionName: 'approve', args }) }
  }
  return [
    { label: t('v4.approvingPermit2', { symbol }), approve: { token: currency, spender: permit2, amount } },
    { label: t('v4.permitting', { symbol }), call: permit, idempotent: true },
  ]
}
