import { isAndroidApp } from '#app/session/platform/nativeShell.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { readKuruFills, refreshKuruOrders } from '#trading/kuru/ledgers/kuruLedger.ts'
import { readCustomMarkets } from '#trading/kuru/legacy/customMarkets.ts'
import { type KuruMarket, kuruSideToken } from '#trading/kuru/legacy/kuruProtocol.ts'
import { kuruMarginBalance, loadKuruMarkets } from '#trading/kuru/legacy/kuruReads.ts'
import { useKuruDesk, useKuruRead } from '#trading/kuru/screens/useKuruDesk.ts'
import { useOrderForm } from '#trading/kuru/screens/useOrderForm.ts'
import { walletBalanceRaw } from '#trading/kuru/walletBalanceRaw.ts'

export type KuruV1 = ReturnType<typeof useKuruV1>

export function useKuruV1(account: WalletAccount) {
  const desk = useKuruDesk(account, 4000)
  const { owner } = desk
  const markets = useKuruRead(['markets1', owner], async () =>
    loadKuruMarkets(await readCustomMarkets(owner).catch(() => [])),
  )
  const listed = markets.data
  const form = useOrderForm(listed, isAndroidApp() ? 'mon-ausd' : undefined)
  const { market } = form
  const funds = useKuruRead(['funds1', owner, market?.id], market && (() => readFunds(owner, market)))
  const orders = useKuruRead(
    ['orders1', owner, listed?.map(({ id }) => id)],
    listed && (() => readOrders(owner, listed)),
    { keep: true },
  )
  return {
    desk,
    form,
    markets: listed ?? [],
    funds: funds.data,
    orders: orders.data,
    loading: markets.isPending,
    error: markets.error ?? funds.error ?? orders.error,
  }
}

/** One balance that can't be read hides no other, nor its "Withdraw". */
async function readFunds(owner: string, market: KuruMarket) {
  const tokenOf = (side: 'base' | 'quote') => kuruSideToken(market, side).token
  const fundsOf = async (side: 'base' | 'quote') => {
    const [free, wallet] = await Promise.all([
      kuruMarginBalance(owner, tokenOf(side)).catch(() => undefined),
      walletBalanceRaw(owner, tokenOf(side)).catch(() => undefined),
    ])
    return { free, wallet }
  }
  const [base, quote] = await Promise.all([fundsOf('base'), fundsOf('quote')])
  return { base, quote }
}

async function readOrders(owner: string, markets: readonly KuruMarket[]) {
  const [open, fills] = await Promise.all([refreshKuruOrders(owner, markets), readKuruFills(owner)])
  return { open, fills }
}
