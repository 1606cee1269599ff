import { commonT } from '#app/i18n/common.ts'
import { useState } from 'react'

import { Declined } from '#app/ui/flow/flow.ts'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { Rows } from '#app/ui/Rows.tsx'
import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { Done } from '#lib/outcome.ts'
import { nextVirtualNonce } from '#privacy/pool/moves/openMove.ts'
import { type PrivateSwap, privateSwap, quotePrivateSwap } from '#privacy/pool/moves/privateSwap.ts'
import type { DizedoruToken } from '#privacy/pool/service/poolReads.ts'
import { valueGap } from '#swap/core/reviewQuote.ts'
import { askOutPrice } from '#swap/review/askOutPrice.ts'
import { valueWarning } from '#swap/review/quoteSummary.tsx'
import { reviewT } from '#swap/review/texts.ts'

import { PoolMoveSheet } from './PoolMoveSheet.tsx'
import type { PoolSheetProps } from './poolSheet.ts'
import { shownAmount } from './shownAmount.ts'
import { useDzT } from './texts.ts'
import { TokenRow, usePoolAmount } from './usePoolAmount.tsx'

interface SwapPlan extends PrivateSwap {
  readonly quote: bigint
  readonly quotedAtMs: number
}

/** The older the quote, the likelier is a price below the minimum, and then nothing is swapped. */
const QUOTE_LIFE_MS = 60_000

const usdOf = (raw: bigint, { decimals, usd }: DizedoruToken) => usdValueOf(raw, decimals, usd ?? null)

/** The service that quotes isn't asked what its tokens are worth, as long as a market knows. */
async function priced(
  token: DizedoruToken,
  { zelvarChainId: chainId }: DizedoruNetwork,
): Promise<DizedoruToken> {
  const { usd, isNative, address } = token
  return { ...token, usd: (await askOutPrice({ chainId, address: isNative ? 'native' : address })) ?? usd }
}

function worthOf(raw: bigint, token: DizedoruToken): string {
  const usd = usdOf(raw, token)
  return usd === null ? reviewT('quote.noPrice', token) : `≈ ${formatUsd(usd)}`
}

export function SwapSheet({ network, owner, tokens, balances, onClose }: PoolSheetProps) {
  const t = useDzT()
  const sum = usePoolAmount(tokens, balances, t('dz.swapFrom'))
  const { token: from, amount } = sum
  const others = tokens.filter(({ address }) => address !== from.address)
  const [wanted, setWanted] = useState<string>()
  const to = others.find(({ address }) => address === wanted) ?? others[0]
  const flow = useFlow<SwapPlan, Done>({
    plan: async () => {
      if (!to) return new Declined(t('dz.err.pickTo'))
      await nextVirtualNonce(network, owner.account.evmAddress)
      const [quote, paid, got] = await Promise.all([
        quotePrivateSwap(network, from, to, amount),
        priced(from, network),
        priced(to, network),
      ])
      return {
        from: paid,
        to: got,
        amountIn: amount,
        quote,
        minOut: (quote * 99n) / 100n,
        quotedAtMs: Date.now(),
      }
    },
    goodUntilMs: ({ quotedAtMs }) => quotedAtMs + QUOTE_LIFE_MS,
    act: (plan, onProgress) => privateSwap(network, { ...owner, intent: plan, onProgress }, plan),
  })
  return (
    <PoolMoveSheet
      move="swap"
      network={network}
      owner={owner}
      balances={balances}
      sum={sum}
      flow={flow}
      lacks={to ? undefined : t('dz.err.pickTo')}
      review={(plan) => ({
        children: valueWarning(valueGap(usdOf(plan.amountIn, plan.from), usdOf(plan.quote, plan.to))),
        facts: {
          [t('dz.q.about')]: (
            <>
              {shownAmount(plan.quote, plan.to)}
              <small>{worthOf(plan.quote, plan.to)}</small>
            </>
          ),
          [commonT('common.getLeast')]: shownAmount(plan.minOut, plan.to),
        },
      })}
      onClose={onClose}
    >
      {to && (
        <Rows>
          <TokenRow label={t('dz.swapTo')} tokens={others} chosen={to} onChoose={setWanted} />
        </Rows>
      )}
    </PoolMoveSheet>
  )
}
