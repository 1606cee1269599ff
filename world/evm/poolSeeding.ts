import { type Address, maxUint256, toHex } from 'viem'

import type { Market } from '#world/market/table.ts'
import type { Engine } from './engine.ts'
import { FAUCET } from './places.ts'
import { tokenAddress, TOKENS } from './tokens.ts'

/** Gives the faucet plenty of these tokens of Monad, and lets the spenders take them. */
export async function stockFaucet(
  engine: Engine,
  symbols: Iterable<string>,
  spenders: readonly Address[],
): Promise<void> {
  // Wrapped coins are minted like any token here, so the coins behind them come from nowhere too.
  await engine.ask('anvil_setBalance', [tokenAddress('monad', 'WMON'), toHex(10n ** 30n)])
  for (const symbol of new Set(symbols)) {
    const token = tokenAddress('monad', symbol)
    await engine.write('Token', token, 'mint', [FAUCET, 10n ** 29n])
    for (const spender of spenders) await engine.write('Token', token, 'approve', [spender, maxUint256])
  }
}

/** The market's dollars for one base unit of MON or of one of its network's tokens. */
export function unitUsd(market: Market, symbol: string): number {
  const decimals = TOKENS['monad']?.find((token) => token.symbol === symbol)?.decimals ?? 18
  return (market.usd(symbol) ?? NaN) / 10 ** decimals
}
