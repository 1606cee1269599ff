import { activeChain } from '#chains/activeChain.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'

import { EARN_CHAINS, STRATEGY_CHAINS, USDC_DECIMALS } from './core/earnRecords.ts'
import { earnT as t } from './texts.ts'

/** Before a strategy is made with the service: one without money would stay there. What can't be read forbids nothing. */
export async function assertHoldsUsdc(
  owner: string,
  amountRaw: bigint,
  chainOf = activeChain,
): Promise<void> {
  const held = STRATEGY_CHAINS.map(async (chainId) => {
    const network = EARN_CHAINS.get(chainId) ?? ''
    const usdc = tokensForChain(network).find(({ symbol }) => symbol === 'USDC')
    return usdc ? readTokenBalance(chainOf(network), owner, usdc.address) : 0n
  })
  const sum = await Promise.all(held).then(
    (all) => all.reduce((total, one) => total + one),
    () => undefined,
  )
  if (sum !== undefined && sum < amountRaw)
    throw new UserError(t('earn.short', { amount: amountText(sum, USDC_DECIMALS, 2) }), {
      code: 'earn-balance',
    })
}
