import { chainLabel } from '#chains/chainLabel.ts'
import { getSuiHeldCoinsStrict } from '#chains/sui/suiBalances.ts'
import { getSwapTokenBalancesDetailed } from '#chains/swapTokenBalances.ts'
import { getTronTrc20BalancesStrict } from '#chains/tron/tronBalances.ts'
import { STARKNET_TOKENS } from '#core/chains/starknet/starknetTokens.ts'
import type { SwapOutputToken } from '#core/chains/swapOutputTokens.ts'
import { holdingKey } from '#portfolio/core/holdingKey.ts'
import { starknetHoldingRows } from '#portfolio/starknet/starknetHoldingRows.ts'

import { type HoldingSource, type SourceContext, tokenSource, unreadCoin } from './holdingSource.ts'

export function tokenSources({ account, fetch }: SourceContext): HoldingSource[] {
  const { tronAddress, suiAddress: sui, aptosAddress: aptos, tonAddress: ton } = account
  const { osmosis } = account.cosmosAddresses
  const readTron = async () => ({
    rows: (await getTronTrc20BalancesStrict(tronAddress, fetch)).map(({ token, amount, raw }) => ({
      symbol: token.symbol,
      name: `${token.name} · Tron`,
      amount,
      raw,
      usd: token.stable ? amount : null,
      tronToken: { contract: token.contract, decimals: token.decimals },
    })),
  })
  const readSwapTokens = async () => {
    const { held, failed } = await getSwapTokenBalancesDetailed({ sui, aptos, ton, osmosis }, fetch)
    return {
      rows: held
        .filter(({ raw }) => raw > 0n)
        .map(({ amount, raw, ...token }) => ({ ...swapIdentity(token), amount, raw, usd: amount })),
      failedRows: failed.map(swapIdentity).map(holdingKey),
      unreadBeside: failed.map(({ chain }) => SWAP_COINS[chain]),
    }
  }
  const readSui = async () => ({
    rows: (await getSuiHeldCoinsStrict(sui, fetch)).map(({ amount, raw, coinType, ...coin }) => ({
      ...swapIdentity({ ...coin, chain: 'sui', identifier: coinType }),
      amount,
      raw,
    })),
  })
  return [
    ...tokenSource('trc20', tronAddress, readTron, ['TRX']),
    ...tokenSource('swap', sui || aptos || ton || (osmosis ?? ''), readSwapTokens, Object.values(SWAP_COINS)),
    ...tokenSource('sui-coins', sui, readSui, ['SUI']),
  ]
}

const SWAP_COINS = { sui: 'SUI', aptos: 'APT', ton: 'TON', osmosis: 'OSMO' } as const

export function starknetSources({ account: { starknetAddress }, fetch }: SourceContext): HoldingSource[] {
  if (!starknetAddress) return []
  const { address, decimals } = STARKNET_TOKENS.STRK
  const unread = unreadCoin('STRK', 'Starknet')
  const strk = { ...unread, starknetToken: { address, decimals } }
  const fallback = { rows: [strk], failedList: 'starknet-tokens' } as const
  // Whoever prices the others also quotes their trades, which are held against the price of what pays for them.
  const priced = { price: null, pricedAs: unread.pricedAs }
  const read = async () => {
    const rows = await starknetHoldingRows(starknetAddress, fetch)
    return rows
      ? { rows: rows.map((row) => (row.starknetToken?.address === address ? { ...row, ...priced } : row)) }
      : fallback
  }
  return [{ read, fallback }]
}

function swapIdentity({ chain, symbol, name, identifier, decimals }: SwapOutputToken) {
  return { symbol, name: `${name} · ${chainLabel(chain)}`, swapToken: { chain, identifier, decimals } }
}
