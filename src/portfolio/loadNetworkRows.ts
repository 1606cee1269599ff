/*
 * Reads what one account holds of a network's bundled tokens and turns it into priced rows.
 * Balances come first, as they decide which prices are needed at all. A price is then taken from
 * the major tokens, else from the prices by address with the stablecoin fallback, else it stays
 * null. `majors` is a promise, so several networks can wait for the same request.
 */
import type { ChainDescriptor } from '#chains/core/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { readEvmBalances } from './balances/readEvmBalances.ts'
import { readSolanaBalances } from './balances/readSolanaBalances.ts'
import { tokensForChain } from './core/bundledTokens.ts'
import type { PortfolioRow } from './core/portfolio.ts'
import { applyStablecoinFallback, priceKey } from './core/stablecoins.ts'
import type { MajorTokens } from './market/majorTokens.ts'
import { defaultPrices } from './market/prices.ts'

const PRICES_MS = 9000

const prices = defaultPrices()

/** What the account holds on one network. Throws when the network can't be read. */
export async function loadNetworkRows(
  chain: ChainDescriptor,
  { evmAddress, solanaAddress }: WalletAccount,
  privacyMode: boolean,
  majors: Promise<MajorTokens>,
): Promise<PortfolioRow[]> {
  const owner = chain.kind === 'solana' ? solanaAddress : evmAddress
  if (!owner) return []
  const known = tokensForChain(chain.id)
  const readings =
    chain.kind === 'solana'
      ? await readSolanaBalances(chain, owner, known)
      : await readEvmBalances(chain, owner, known)
  // A zero balance stays only for the coin and for USDC. A null is dropped even for those.
  const kept = readings.filter(
    ({ raw, token }) =>
      raw !== null && (raw > 0n || token.address === 'native' || token.symbol.toUpperCase() === 'USDC'),
  )
  if (kept.length === 0) return []
  const keys = [...new Set(kept.map(({ token }) => token.priceAddress ?? token.address))]
  const layered: Map<string, number> = privacyMode
    ? new Map()
    : await withTimeout(
        prices.getPrices(
          chain.id,
          keys.filter((key) => key !== 'native'),
        ),
        PRICES_MS,
        new Map(),
      )
  // Its result isn't used: it fills `layered` in place, also when privacy mode or the timeout left
  // the map empty.
  applyStablecoinFallback(layered, known)
  const majorTokens = await majors
  return kept.map(({ token, raw, ui }) => {
    // Compares by identity, so a symbol counts only for the very objects of the bundled list.
    const major = known.includes(token) ? majorTokens.get(token.symbol.toUpperCase()) : undefined
    const price = major?.price ?? layered.get(priceKey(token)) ?? null
    return {
      chainId: chain.id,
      chainName: chain.name,
      token,
      raw: raw ?? 0n,
      ui: ui ?? 0,
      usd: price === null || ui === null ? null : ui * price,
      change24h: major?.change24h ?? null,
      change7d: major?.change7d ?? null,
      change30d: major?.change30d ?? null,
      spark: major && major.spark.length > 1 ? major.spark : null,
      acquired: false,
    }
  })
}
