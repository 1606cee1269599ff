import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Declined } from '#app/ui/flow/flow.ts'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { Rows } from '#app/ui/Rows.tsx'
import type { Done } from '#lib/outcome.ts'
import { nextVirtualNonce } from '#privacy/pool/moves/openMove.ts'
import { type PrivateSwap, privateSwap, quotePrivateSwap } from '#privacy/pool/moves/privateSwap.ts'

import { PoolMark } from './PoolMark.tsx'
import type { PoolSheetProps } from './poolSheet.ts'
import { shownAmount } from './shownAmount.ts'
import { useDzT } from './texts.ts'
import { TokenRow, usePoolAmount } from './usePoolAmount.tsx'

interface SwapPlan extends PrivateSwap {
  readonly quote: bigint
}

export function SwapSheet({ network, owner, tokens, balances, onClose }: PoolSheetProps) {
  const t = useDzT()
  const common = useCommonT()
  const { token: from, amount, shown, missing, fields } = usePoolAmount(tokens, balances, t('dz.swapFrom'))
  const others = tokens.filter(({ address }) => address !== from.address)
  const [wanted, setWanted] = useState<string>()
  const to = others.find(({ address }) => address === wanted) ?? others[0]
  const flow = useFlow<SwapPlan, Done>({
    plan: async () => {
      if (!to) return new Declined(t('dz.err.pickTo'))
      await nextVirtualNonce(network, owner.account.evmAddress)
      const quote = await quotePrivateSwap(network, from, to, amount)
      return { from, to, amountIn: amount, quote, minOut: (quote * 99n) / 100n }
    },
    act: (plan, onProgress) => privateSwap(network, { ...owner, intent: plan, onProgress }, plan),
  })
  const unsure = { text: t('dz.unsure') }
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{
        title: t('dz.tab.swap'),
        text: t('dz.desc.swap'),
        button: common('act.review'),
        missing: missing ?? (to ? undefined : t('dz.err.pickTo')),
        children: (
          <>
            {fields}
            {to && (
              <Rows>
                <TokenRow label={t('dz.swapTo')} tokens={others} chosen={to} onChoose={setWanted} />
              </Rows>
            )}
          </>
        ),
      }}
      review={(plan) => ({
        title: t('dz.check'),
        lead: {
          mark: <PoolMark network={network} token={from} />,
          amount: shownAmount(plan.amountIn, { ...from, symbol: '' }).trim(),
          symbol: from.symbol,
        },
        facts: {
          [t('dz.q.about')]: shownAmount(plan.quote, plan.to),
          [t('dz.q.atLeast')]: shownAmount(plan.minOut, plan.to),
        },
        button: t('dz.btn.swap', { amount: shown }),
        doing: t('dz.status.swap'),
      })}
      done={() => ({ title: t('dz.done.swap', { amount: shown }) })}
      unsure={() => unsure}
      pending={() => unsure}
    />
  )
}
