import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { type Kuru2Market, sideToken } from '#portfolio/kuru/core/kuru2Units.ts'
import {
  effectiveFees,
  freeBalanceRaw,
  getKuru2Markets,
  lockedOnBook,
  rootAccountId,
} from '#trading/kuru/current/kuru2Reads.ts'
import { readKuru2Fills, readKuru2Orders } from '#trading/kuru/ledgers/kuru2Ledger.ts'
import { syncKuru2Orders } from '#trading/kuru/ledgers/syncKuru2Orders.ts'
import { useKuruDesk, useKuruRead } from '#trading/kuru/screens/useKuruDesk.ts'
import { useOrderForm } from '#trading/kuru/screens/useOrderForm.ts'
import { walletBalanceRaw } from '#trading/kuru/walletBalanceRaw.ts'
import type { KuruPrefill } from '#trading/panelArgs.ts'

const CLOSED_SHOWN = 10

export type KuruV2 = ReturnType<typeof useKuruV2>

export function useKuruV2(
  account: WalletAccount,
  initialId: string | undefined,
  prefill: KuruPrefill | undefined,
) {
  const desk = useKuruDesk(account, 6000)
  const { owner } = desk
  const markets = useKuruRead(['markets2'], getKuru2Markets)
  const form = useOrderForm(markets.data, initialId, prefill)
  const { market } = form
  const standing = useKuruRead(
    ['standing2', owner, market?.id],
    market && (() => readStanding(owner, market)),
  )
  // The ledger shows also while no market can be read.
  const orders = useKuruRead(
    ['orders2', owner, market?.id],
    markets.isPending ? undefined : () => readOrders(owner, market),
    { keep: true },
  )
  return {
    desk,
    form,
    markets: markets.data ?? [],
    standing: standing.data,
    orders: orders.data,
    loading: markets.isPending,
    error: markets.error ?? standing.error ?? orders.error,
  }
}

/** One figure that can't be read hides no other. */
async function readStanding(owner: string, market: Kuru2Market) {
  const rootId = await rootAccountId(owner)
  const fundsOf = async (side: 'base' | 'quote') => {
    const { token } = sideToken(market, side)
    const [free, wallet] = await Promise.all([
      freeBalanceRaw(rootId, token).catch(() => undefined),
      walletBalanceRaw(owner, token).catch(() => undefined),
    ])
    return { free, wallet }
  }
  const [base, quote, fees, locked] = await Promise.all([
    fundsOf('base'),
    fundsOf('quote'),
    effectiveFees(rootId, market).catch(() => undefined),
    lockedOnBook(market, rootId).catch(() => undefined),
  ])
  return { base, quote, fees, locked }
}

async function readOrders(owner: string, market: Kuru2Market | undefined) {
  // The sync may close orders, so the ledger is read after it.
  const { open, foreign } = await syncKuru2Orders(owner, market ? [market.id] : [])
  const [ledger, fills] = await Promise.all([readKuru2Orders(owner), readKuru2Fills(owner)])
  return {
    open,
    foreign,
    fills,
    closed: ledger.filter(({ status }) => status !== 'open').slice(0, CLOSED_SHOWN),
  }
}
