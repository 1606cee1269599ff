import { queryClient } from '#app/storage/queryClient.ts'
import { receiveAddressFor } from '#chains/receiveAddressFor.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { poll } from '#lib/poll.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'
import { isCoinAsToken, tokenTrust } from '#portfolio/core/tokenTrust.ts'
import { noteTrap, trapOf } from '#portfolio/traps.ts'

interface Host {
  readonly account: WalletAccount
  readonly portfolio: () => Portfolio | undefined
}

const LOOK_MS = 2000
/** Somebody may have been sent a hundred coins. */
const PAUSE_MS = 15_000
/** Less doesn't count for much. */
const LEAST_USD = 5
const DAY_MS = 24 * 60 * 60_000
const HOUR_MS = 60 * 60_000

/** What strangers send may be a trap with any price on it. Asks about one coin after another, the most valuable first. */
export function followTraps({ account, portfolio }: Host): () => void {
  let hasAsked = false
  return poll(
    async () => {
      const [row] = dueRows(portfolio())
      hasAsked = row !== undefined
      if (!row) return
      const { isKeptBack } = await import('./isKeptBack.ts')
      const trial = { owner: receiveAddressFor(account, row.chainId), amount: someOf(row) }
      const isNews = noteTrap(row, await isKeptBack(row.token, trial))
      if (isNews) await queryClient.invalidateQueries({ queryKey: ['portfolio'] })
    },
    { everyMs: () => (hasAsked ? PAUSE_MS : LOOK_MS), firstAfterMs: LOOK_MS, paused: () => document.hidden },
  )
}

const worthOf = ({ usd, fakeUsd }: PortfolioRow) => usd ?? fakeUsd ?? 0

/** Some coins limit how much may leave at once. */
function someOf(row: PortfolioRow): bigint {
  const some = uiToBaseUnits((row.ui * LEAST_USD) / worthOf(row), row.token.decimals)
  return some < row.raw ? some : row.raw
}

function dueRows(portfolio: Portfolio | undefined): PortfolioRow[] {
  return (portfolio?.rows ?? [])
    .filter(
      (row) =>
        worthOf(row) >= LEAST_USD &&
        !row.acquired &&
        tokenTrust(row.token) === 'stranger' &&
        !isCoinAsToken(row.token) &&
        isDue(row),
    )
    .toSorted((one, other) => worthOf(other) - worthOf(one))
}

function isDue(row: PortfolioRow): boolean {
  const { is, askedAt = 0 } = trapOf(row.token, row) ?? {}
  // Sales may open later, and money isn't left out for longer than needed.
  return Date.now() - askedAt > (is === 'no' ? DAY_MS : HOUR_MS)
}
