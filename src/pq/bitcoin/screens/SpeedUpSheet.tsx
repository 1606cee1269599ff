import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

import { AddressText } from '#app/ui/AddressText.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Declined } from '#app/ui/flow/flow.ts'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { MAX_FEE_RATE, MIN_FEE_RATE } from '#core/pq/bitcoin/transaction/feeForVsize.ts'
import type { Done } from '#lib/outcome.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import { formatSats } from '#pq/bitcoin/chain/btcAmount.ts'
import { pqbtcExplorerTx } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import type { PqbtcKeyView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'
import { bumpPqbtcSpend, type PqbtcBumpPlan, planPqbtcBump } from '#pq/bitcoin/spend/bumpPqbtcSpend.ts'
import { PqbtcNeedsFeeCoins } from '#pq/bitcoin/spend/PqbtcNeedsFeeCoins.ts'

import { formatAmount } from '#lib/format/amount.ts'
import { usePqbtcT } from './texts.ts'
import type { Vault } from './useVault.ts'
import { btcText, vaultProblem } from './vaultWords.ts'

/** Slower than this, a speed-up is hardly worth its own size. */
const LEAST_OFFERED = 5

/** Raises the fee of a signed spend, from the account's ordinary bitcoin. */
export function SpeedUpSheet({
  vault: { handle, source, network, suggestedRate, refresh },
  payment,
  onClose,
}: {
  vault: Vault
  payment: PqbtcKeyView
  onClose: () => void
}) {
  const t = usePqbtcT()
  const queries = useQueryClient()
  const [rate, setRate] = useState(() => String(suggestedRate ? Math.max(suggestedRate, LEAST_OFFERED) : ''))
  const [fundAddress, setFundAddress] = useState<string>()
  const isRate = Number(rate) >= MIN_FEE_RATE && Number(rate) <= MAX_FEE_RATE
  const flow = useFlow<PqbtcBumpPlan, Done>({
    plan: async () => {
      setFundAddress(undefined)
      try {
        return await planPqbtcBump(handle, source, payment, Number(rate))
      } catch (error) {
        if (!(error instanceof PqbtcNeedsFeeCoins)) return new Declined(vaultProblem(error))
        setFundAddress(error.feeAddress)
        return new Declined(t('speed.fund'))
      }
    },
    act: async (plan, onProgress) => {
      const outcome = await bumpPqbtcSpend(handle, source, plan, onProgress)
      refresh()
      refreshMoney(queries)
      return outcome.is === 'unsure' && outcome.onItsWay ? { is: 'done', hash: outcome.hash } : outcome
    },
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{
        title: t('speed.title'),
        text: t('speed.body'),
        button: t('speed.next'),
        missing: isRate ? undefined : t('speed.badRate'),
        children: (
          <>
            <NumberField label={t('speed.rate')} unit="sat/vB" value={rate} onChange={setRate} />
            {fundAddress && (
              <>
                <Rows>
                  <CopyRow label={t('speed.fundAddress')} value={fundAddress} code>
                    <AddressText address={fundAddress} />
                  </CopyRow>
                </Rows>
                <p className="z-note">{t('speed.classical')}</p>
              </>
            )}
          </>
        ),
      }}
      review={({ fee, from }) => ({
        title: t('speed.title'),
        lead: {
          label: t('speed.cost'),
          mark: <TokenIcon symbol="BTC" />,
          amount: formatSats(fee),
          symbol: 'BTC',
        },
        facts: {
          [t('speed.rate')]: `${rate} sat/vB`,
          [t('speed.from')]: <AddressText address={from} short />,
        },
        button: t('speed.go', { amount: btcText(fee) }),
        doing: t('run.signing'),
      })}
      done={(_, { fee }) => ({ title: t('speed.done', { sats: formatAmount(Number(fee)) }) })}
      receiptUrl={(hash) => pqbtcExplorerTx(network, hash)}
    />
  )
}
