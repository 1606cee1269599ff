import { stakedTokens } from '#config/deployment/yields.ts'
import { MONAD_LSTS } from '#portfolio/core/monadLsts.ts'
import type { PortfolioRow, PortfolioToken } from '#portfolio/core/portfolio.ts'

export interface StakeOption {
  /** Where the coin is spent. */
  readonly chainId: string
  /** Where the liquid-staking token arrives. */
  readonly toChainId: string
  readonly fromSymbol: string
  readonly fromDecimals: number
  readonly lstSymbol: string
  readonly lstAddress: string
  readonly lstDecimals: number
  readonly provider: string
  readonly network: string
  /** "~8%", or "varies". */
  readonly apy: string
  /** The key of a text for the amount step. */
  readonly note?: 'stake.note.wstETH'
}

const within = (chainId: string, network: string, fromSymbol: string, decimals: number) => ({
  chainId,
  toChainId: chainId,
  network,
  fromSymbol,
  fromDecimals: decimals,
  lstDecimals: decimals,
})
const SOL = within('solana', 'Solana', 'SOL', 9)
const MON = within('monad', 'Monad', 'MON', 18)

export const STAKE_OPTIONS: readonly StakeOption[] = [
  { ...SOL, lstSymbol: 'JitoSOL', lstAddress: stakedTokens.JitoSOL, provider: 'Jito', apy: '~8%' },
  { ...SOL, lstSymbol: 'mSOL', lstAddress: stakedTokens.mSOL, provider: 'Marinade', apy: '~7%' },
  { ...SOL, lstSymbol: 'INF', lstAddress: stakedTokens.INF, provider: 'Sanctum', apy: '~9%' },
  ...MONAD_LSTS.map(({ symbol, address, provider }) => ({
    ...MON,
    lstSymbol: symbol,
    lstAddress: address,
    provider,
    apy: 'varies',
  })),
  {
    ...within('robinhood', 'Robinhood → Arbitrum', 'ETH', 18),
    toChainId: 'arbitrum',
    lstSymbol: 'wstETH',
    lstAddress: stakedTokens.wstETH,
    provider: 'Lido',
    apy: '~3%',
    note: 'stake.note.wstETH',
  },
]

export const coinOf = ({ chainId, fromSymbol, fromDecimals }: StakeOption): PortfolioToken => ({
  chainId,
  address: 'native',
  symbol: fromSymbol,
  decimals: fromDecimals,
})

export const lstOf = ({ toChainId, lstAddress, lstSymbol, lstDecimals }: StakeOption): PortfolioToken => ({
  chainId: toChainId,
  address: lstAddress,
  symbol: lstSymbol,
  decimals: lstDecimals,
})

/** The options whose token is held, each with its holding. */
export function stakedHoldings(rows: readonly PortfolioRow[]): { option: StakeOption; row: PortfolioRow }[] {
  return STAKE_OPTIONS.flatMap((option) => {
    const address = option.lstAddress.toLowerCase()
    const row = rows.find(({ token, ui }) => token.address.toLowerCase() === address && ui > 0)
    return row ? [{ option, row }] : []
  })
}

/** The highest yearly yield, in percent, that the options name for a coin. */
export function stakeRateOf(coin: string): number | undefined {
  const rates = STAKE_OPTIONS.filter(({ fromSymbol }) => fromSymbol === coin).map(({ apy }) =>
    Number(apy.replaceAll(/[^\d.]/g, '')),
  )
  return Math.max(0, ...rates) || undefined
}
