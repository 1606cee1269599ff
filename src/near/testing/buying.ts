import type { SourceRow } from '#intents/core/buildSources.ts'
import { findIntentToken } from '#intents/core/intentTokens.ts'
import { fetchIntentTokens } from '#intents/fetchIntentTokens.ts'
import { intentsOptions } from '#near/buy/core/payOptions.ts'
import { quoteIntentsBuy } from '#near/buy/quoteIntentsBuy.ts'

import { onNear } from './onNear.ts'

const SOLANA_USDC = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'

/** A wallet with USDC on Solana, unless it pays with an `other` holding. `review` quotes 20 of it for a token, which is 9.95 NEAR. */
export async function buying(nearHeld: string, other?: { row: SourceRow; amountRaw: bigint }) {
  const on = await onNear(nearHeld)
  const { account } = on.signer
  await on.world.fund('solana', account.solanaAddress, '1')
  await on.world.fund('solana', account.solanaAddress, '5000', 'USDC')
  on.world.price('USDC', 1)
  const catalogue = await fetchIntentTokens()
  const token = { address: SOLANA_USDC, symbol: 'USDC', decimals: 6 }
  const usdc = { chainId: 'solana', chainName: 'Solana', token, raw: 5n * 10n ** 9n, ui: 5000, usd: null }
  const [option] = intentsOptions(catalogue, [other?.row ?? usdc])
  const nearAsset = findIntentToken(catalogue, 'near', null)
  if (option?.kind !== 'intents' || !nearAsset) throw new Error('The catalogue lacks USDC or NEAR.')
  const review = (tokenId: string, decimals = 18) =>
    quoteIntentsBuy(account, {
      target: { tokenId, symbol: 'OWL', decimals },
      source: option.source,
      nearAsset,
      amountRaw: other?.amountRaw ?? 20_000_000n,
      slippageBps: 300,
    })
  /** One step for the service to see a deposit, one for the fill. */
  const deliver = async () => {
    await on.world.advance(1000)
    await on.world.advance(11_000)
  }
  return { ...on, review, deliver, orders: on.world.feature('intents').orders }
}
