import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { SlippageChoice } from '#app/ui/SlippageChoice.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { SOL_NATIVE_MINT } from '#core/chains/nativeToken.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { Done } from '#lib/outcome.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { swapOut } from '#pq/screens/paidOut.ts'
import { PqNewness } from '#pq/screens/PqNewness.tsx'
import { PqSwapSides } from '#pq/screens/PqSwapSides.tsx'
import { pqSwapReview } from '#pq/screens/pqSwapReview.tsx'
import { readPqAmount } from '#pq/screens/readPqAmount.ts'
import { useRereadingFlow } from '#pq/screens/useRereadingFlow.ts'
import type { VaultLanded } from '#pq/solana/runForPayer.ts'
import {
  PQ_SOL_QUOTE_TTL_MS,
  type PqSolanaSwapQuote,
  quotePqSolanaSwap,
  swapPqSolana,
} from '#pq/solana/swapPqSolana.ts'
import { useVaultT } from '#pq/solana/texts.ts'
import { usePqT } from '#pq/texts.ts'
import { askPrices, type TradePrices } from '#swap/review/askOutPrice.ts'
import { gotFacts } from '#swap/review/quoteSummary.tsx'

import { vaultFacts } from './vaultFacts.tsx'
import type { VaultTaskProps } from './VaultTask.ts'

const SLIPPAGES_BPS = [100, 300, 1000, 2500]

interface Swap extends PqSolanaSwapQuote {
  readonly from: PortfolioToken
  readonly to: PortfolioToken
  readonly prices: TradePrices
}

export function VaultSwapSheet({
  view,
  portfolio,
  blocked,
  understood,
  setUnderstood,
  onClose,
  vault,
}: VaultTaskProps) {
  const t = useVaultT()
  const pq = usePqT()
  const common = useCommonT()
  const { chain, account, spendable, coin } = view
  const [from, setFrom] = useState<PortfolioToken>(coin)
  const [to, setTo] = useState<PortfolioToken>()
  const [amount, setAmount] = useState('')
  const [slippageBps, setSlippageBps] = useState(100)
  const { raw, most, fault, missing } = readPqAmount(amount, from, spendable(from.address, 'swap'))
  const choose = (token: PortfolioToken) => {
    setFrom(token)
    setAmount('')
  }
  const flip = () => {
    if (!to) return
    choose(to)
    setTo(from)
  }
  const flow = useRereadingFlow<Swap, Done<VaultLanded>>(view.refresh, {
    plan: async (signal) => {
      if (!to) throw new Error('This form is not complete')
      const request = {
        vault: vault.info.vault,
        fromMint: from.address,
        toMint: to.address,
        fromDecimals: from.decimals,
        toDecimals: to.decimals,
        amountRaw: raw,
        slippageBps,
      }
      const [quoted, prices] = await Promise.all([quotePqSolanaSwap(request, signal), askPrices(from, to)])
      return { ...quoted, from, to, prices }
    },
    goodUntilMs: ({ quotedAtMs }) => quotedAtMs + PQ_SOL_QUOTE_TTL_MS,
    act: (swap, onProgress) =>
      swapPqSolana({ account, keyring, swap, intent: swap, paid: swapOut(swap), onProgress }),
  })
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{
        title: common('act.swap'),
        text: t('swapText'),
        button: pq('swap.quote'),
        feeOn: blocked?.feeOn,
        missing: blocked?.why ?? (!to || to.address === from.address ? pq('swap.choose') : missing),
        children: (
          <>
            <PqSwapSides
              view={view}
              pay={{ token: from, onToken: choose, value: amount, onChange: setAmount, most, fault }}
              to={to}
              // Wrapped SOL arrives as SOL.
              onTo={(token) => setTo(token.address === SOL_NATIVE_MINT ? coin : token)}
              onFlip={flip}
            />
            <SlippageChoice bps={slippageBps} onChange={setSlippageBps} choicesBps={SLIPPAGES_BPS} />
          </>
        ),
      }}
      review={(swap) =>
        pqSwapReview({ ...swap, ...swap.prices, pay: swap.from, out: swap.to }, portfolio, {
          understood,
          notes: <PqNewness understood={understood} setUnderstood={setUnderstood} />,
          facts: vaultFacts(view),
        })
      }
      done={({ transactions, deal }, { quote, to }) => ({
        title: pq('swap.done', to),
        facts: gotFacts(quote, to, deal),
        text: transactions && t('took', { count: transactions }),
      })}
      receiptUrl={(hash) => transactionPage(chain.id, hash)}
    />
  )
}
