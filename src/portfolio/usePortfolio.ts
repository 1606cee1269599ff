import { useQuery, type UseQueryResult } from '@tanstack/react-query'
import { formatUnits } from 'viem'
import { getBalance } from 'viem/actions'

import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { CHAINS } from '#chains/core/chains.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Portfolio, PortfolioRow } from './core/portfolio.ts'

export type PortfolioQuery = UseQueryResult<Portfolio>

export function usePortfolio(account: WalletAccount | undefined): PortfolioQuery {
  const address = account?.evmAddress ?? ''
  return useQuery({
    queryKey: ['portfolio', address],
    queryFn: () => loadPortfolio(address as Hex),
    enabled: address !== '',
    refetchInterval: pollUnlessModal(60_000),
  })
}

async function loadPortfolio(address: Hex): Promise<Portfolio> {
  const home = CHAINS.filter(({ id }) => id === 'monad')
  const rows = await Promise.all(
    home.map(async (chain): Promise<PortfolioRow> => {
      const raw = await getBalance(evmClient(chain), { address })
      return {
        chainId: chain.id,
        chainName: chain.name,
        token: { chainId: chain.id, address: 'native', ...chain.gasToken },
        raw,
        ui: Number(formatUnits(raw, chain.gasToken.decimals)),
        usd: null,
        change24h: null,
        change7d: null,
        change30d: null,
        spark: null,
        acquired: false,
      }
    }),
  )
  return {
    rows,
    totalUsd: 0,
    totalChange24h: null,
    totalChange7d: null,
    totalChange30d: null,
    settlementUsd: { MON: null, SOL: null, ETH: null, BNB: null, USDT0: 1 },
    pricedEverything: false,
    chainErrors: [],
    fetchedAt: Date.now(),
  }
}
