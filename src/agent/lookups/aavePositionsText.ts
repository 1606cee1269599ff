import { dollars, figure } from '#agent/prompt/figures.ts'
import type { EvmClient } from '#chains/evm/evmClient.ts'
import { isPartlyRead, readAaveAccount } from '#defi/lending/markets/aave/aaveReads.ts'
import { fmtHealth } from '#defi/lending/markets/core/health.ts'

export async function aavePositionsText(address: string, client?: EvmClient): Promise<string> {
  const account = await readAaveAccount(address, client)
  const { healthFactor, positions, isUnpriced } = account
  const lines = positions
    .filter(({ supplied, borrowed }) => supplied > 0 || borrowed > 0)
    .map(
      ({ reserve, supplied, suppliedUsd, borrowed, borrowedUsd }) =>
        `- ${reserve.symbol}: supplied ${figure(supplied, 4)} (${dollars(suppliedUsd)}), borrowed ${figure(borrowed, 4)} (${dollars(borrowedUsd)})`,
    )
  if (isPartlyRead(account)) lines.push('- Some balances could not be read, so there may be more.')
  if (lines.length === 0) return 'Aave v3 (Monad): nothing supplied or borrowed.'
  return [
    `Aave v3 (Monad): health factor ${isUnpriced ? 'unknown' : fmtHealth(healthFactor)} (below 1.0 is liquidatable).`,
    ...lines,
  ].join('\n')
}
