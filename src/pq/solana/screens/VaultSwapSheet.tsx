import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { AmountField } from '#app/ui/AmountField.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PayReceive } from '#app/ui/PayReceive.tsx'
import { SlippageChoice } from '#app/ui/SlippageChoice.tsx'
import { SOL_NATIVE_MINT } from '#core/chains/nativeToken.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import type { Done } from '#lib/outcome.ts'
import { isVerifiedToken } from '#portfolio/core/isVerifiedToken.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { PqNewness } from '#pq/screens/PqNewness.tsx'
import { PqTokenField } from '#pq/screens/PqTokenField.tsx'
import { readPqAmount } from '#pq/screens/readPqAmount.ts'
import { sumOf } from '#pq/screens/sums.ts'
import { usePqT } from '#pq/screens/texts.ts'
import { useRereadingFlow } from '#pq/screens/useRereadingFlow.ts'
import type { VaultLanded } from '#pq/solana/runForPayer.ts'
import {
  PQ_SOL_QUOTE_TTL_MS,
  type PqSolanaSwapQuote,
  quotePqSolanaSwap,
  swapPqSolana,
} from '#pq/solana/swapPqSolana.ts'
import { paySum, type QuotedTrade } from '#swap/review/quotedTrade.ts'
import { quoteSummary } from '#swap/review/quoteSummary.tsx'

import { usePqVaultT } from './texts.ts'
import { vaultFacts } from './vaultFacts.tsx'
import type { VaultTaskProps } from './VaultTask.ts'

const SLIPPAGES_BPS = [100, 300, 1000, 2500]

interface Swap extends PqSolanaSwapQuote {
  readonly from: PortfolioToken
  readonly to: PortfolioToken
}

/** Swaps one coin of the vault for another, inside the vault. */
export function VaultSwapSheet({
  view,
  portfolio,
  blocked,
  understood,
  setUnderstood,
  onClose,
  vault,
}: VaultTaskProps) {
  const t = usePqVaultT()
  const pq = usePqT()
  const common = useCommonT()
  const { chain, account, spendable, coin } = view
  const [from, setFrom] = useState<PortfolioToken>(coin)
  const [to, setTo] = useState<PortfolioToken>()
  const [amount, setAmount] = useState('')
  const [slippageBps, setSlippageBps] = useState(100)
  const { raw, most, fault, missing } = readPqAmount(amount, from, spendable(from.address))
  const choose = (token: PortfolioToken) => {
    setFrom(token)
    setAmount('')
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
      return { ...(await quotePqSolanaSwap(request, signal)), from, to }
    },
    goodUntilMs: ({ quotedAtMs }) => quotedAtMs + PQ_SOL_QUOTE_TTL_MS,
    act: (swap, onProgress) => swapPqSolana({ account, keyring, swap, intent: swap, onProgress }),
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
        missing: blocked ?? (!to || to.address === from.address ? pq('swap.choose') : missing),
        children: (
          <>
            <PayReceive
              pay={
                <AmountField
                  label={pq('swap.pay')}
                  value={amount}
                  onChange={setAmount}
                  coin={<PqTokenField label={pq('swap.pay')} view={view} value={from} onChange={choose} />}
                  balance={
                    most === undefined ? undefined : pq('send.available', { amount: sumOf(most, from) })
                  }
                  onMax={most ? () => setAmount(amountText(most, from.decimals)) : undefined}
                  error={fault}
                />
              }
              receive={
                <div className="z-field">
                  <p className="z-label" aria-hidden="true">
                    {pq('swap.get')}
                  </p>
                  <PqTokenField
                    label={pq('swap.get')}
                    view={view}
                    value={to}
                    // Wrapped SOL arrives as SOL.
                    onChange={(token) => setTo(token.address === SOL_NATIVE_MINT ? coin : token)}
                  />
                </div>
              }
              onFlip={() => {
                if (!to) return
                choose(to)
                setTo(from)
              }}
              flipLabel={pq('swap.flip')}
            />
            {to && to.address !== 'native' && !isVerifiedToken('solana', to.address) && (
              <Notice tone="wait" icon="warn">
                {pq('pick.unverified', to)}
              </Notice>
            )}
            <SlippageChoice bps={slippageBps} onChange={setSlippageBps} choicesBps={SLIPPAGES_BPS} />
          </>
        ),
      }}
      review={(swap) => {
        const summary = quoteSummary(tradeOf(swap), swap.quote, portfolio, { label: pq('swap.get') })
        return {
          ...summary,
          title: pq('swap.review'),
          children: (
            <>
              {summary.children}
              <PqNewness understood={understood} setUnderstood={setUnderstood} />
            </>
          ),
          facts: { ...summary.facts, ...vaultFacts(view) },
          missing: understood ? undefined : pq('missingUnderstand'),
          button: pq('swap.button', { sum: paySum(swap.request.amountRaw, swap.from) }),
          doing: pq('signing'),
        }
      }}
      done={({ transactions }, swap) => ({
        title: pq('swap.done', swap.to),
        text: transactions && t('took', { count: transactions }),
      })}
      receiptUrl={(hash) => `${chain.explorer}/tx/${hash}`}
    />
  )
}

/** The swap in the form in which every screen shows a route. */
function tradeOf({ request, quote, from, to, quotedAtMs }: Swap): QuotedTrade {
  return { request, quotes: [quote], pay: from, out: to, quotedAtMs }
}
