import { activeChain } from '#chains/activeChain.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'

import { EARN_CHAINS, STRATEGY_CHAINS, USDC_DECIMALS } from './core/earnRecords.ts'
import { earnT as t } from './texts.ts'

/** The owner's USDC on all networks that Earn uses, or null while one of them can't be read. */
export function readHeldUsdc(owner: string, chainOf = activeChain): Promise<bigint | null> {
  const held = STRATEGY_CHAINS.map(async (chainId) => {
    const network = EARN_CHAINS.get(chainId) ?? ''
    const usdc = tokensForChain(network).find(({ symbol }) => symbol === 'USDC')
    return usdc ? readTokenBalance(chainOf(network), owner, usdc.address) : 0n
  })
  return Promise.all(held).then(
    (all) => all.reduce((total, one) => total + one),
    () => null,
  )
}

/** An unread balance forbids nothing. */
export function usdcShortage(held: bigint | null, amountRaw: bigint): string | undefined {
  if (held === null || held >= amountRaw) return undefined
  return t('earn.short', { amount: amountText(held, USDC_DECIMALS, 2) })
}

/** Before a strategy is made with the service: one without money would stay there. */
export async function assertHoldsUsdc(
  owner: string,
  amountRaw: bigint,
  chainOf = activeChain,
): Promise<void> {
  const shortage = usdcShortage(await readHeldUsdc(owner, chainOf), amountRaw)
  if (shortage) throw new UserError(shortage, { code: 'earn-balance' })
}
