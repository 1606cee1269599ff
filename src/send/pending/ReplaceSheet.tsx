import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { formatAmountShort } from '#app/i18n/feeShortText.ts'
import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Check } from '#app/ui/Check.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { type Ending, Declined } from '#app/ui/flow/flow.ts'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { toast } from '#app/ui/toast.ts'
import { type SentLook, lookAtSent } from '#chains/evm/lookAtSent.ts'
import type { FeeFields } from '#chains/evm/networkFees.ts'
import { type ReplacementKind, feeCostWei } from '#chains/evm/replacement.ts'
import { type ReplacementPlan, planReplacement, replaceSent } from '#chains/evm/replaceSent.ts'
import { getSent } from '#chains/evm/sentLedger.ts'
import type { SentTxRecord } from '#chains/evm/sentTransaction.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { coinPriceOf } from '#portfolio/core/usdPriceOf.ts'

import { usePendingT } from './texts.ts'

const NOTICE_MS = 4200

/** Another transaction takes the payment's place, with a higher fee. */
export function ReplaceSheet({
  record,
  kind,
  portfolio,
  onClose,
}: {
  record: SentTxRecord
  kind: ReplacementKind
  portfolio: Portfolio | undefined
  onClose: () => void
}) {
  const t = usePendingT()
  const common = useCommonT()
  const chain = effectiveNetworks(useSettingsStore()).find(({ id }) => id === record.chainId)
  const signer = useWalletStore((wallet) =>
    wallet.accounts.find(
      ({ id, evmAddress }) =>
        id === record.accountId && evmAddress.toLowerCase() === record.from.toLowerCase(),
    ),
  )
  const [agreed, setAgreed] = useState(false)
  const cancel = kind === 'cancel'
  const flow = useFlow<ReplacementPlan, Winner>({
    atOnce: true,
    plan: async () => {
      setAgreed(false)
      if (!signer) return new Declined(t('replace.noAccount'))
      // The strip may have learnt more since it was drawn.
      const sent = await getSent(record.id)
      if (!sent) return new Declined(t('replace.gone'))
      const plan = await planReplacement(chain, sent, kind)
      if (plan.ok) return plan
      return (await settledAlready(sent)) ?? new Declined(plan.reason ?? t('replace.netUnavailable'))
    },
    act: async (plan) => {
      if (!chain) throw new UserError('This network is unknown')
      const replaced = await replaceSent(chain, keyring, plan)
      switch (replaced.is) {
        case 'sent':
          toast(t(cancel ? 'replace.toastCancel' : 'replace.toastSpeedup'), 'info', NOTICE_MS)
          onClose()
          return cancel ? 'canceled' : 'done'
        case 'gone':
          return unsent(new UserError(t('replace.gone')))
        case 'changed':
          return unsent(new UserError(t('replace.changed')))
        case 'declined':
          return (await settledAlready(plan.record)) ?? unsent(new UserError(replaced.reason))
        default:
          throw replaced.error
      }
    },
    checkStatus: async () => {
      const sent = await getSent(record.id)
      return chain && sent ? endingOf(await lookAtSent(chain, sent)) : undefined
    },
  })

  /** A block has taken one of its transactions meanwhile: another try could only say the same again. */
  async function settledAlready(sent: SentTxRecord): Promise<Declined | undefined> {
    const look = chain && (await lookAtSent(chain, sent))
    if (!look || !('minedHash' in look)) return undefined
    toast(t(`replace.over.${look.state}`), look.state === 'confirmed' ? 'positive' : 'info', NOTICE_MS)
    onClose()
    return new Declined(t(`replace.over.${look.state}`))
  }

  const feeText = (fees: FeeFields, gas: bigint) => {
    const { symbol, decimals } = chain?.gasToken ?? { symbol: '', decimals: 18 }
    const raw = feeCostWei(fees, gas)
    const price = coinPriceOf(record.chainId, portfolio)
    return `${formatAmountShort(displayNumber(raw, decimals))} ${symbol} (${formatUsd(usdValueOf(raw, decimals, price))})`
  }
  const title = t(cancel ? 'replace.titleCancel' : 'replace.titleSpeedup')
  const text = t(cancel ? 'replace.bodyCancel' : 'replace.bodySpeedup')
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{ title, text, button: common('act.tryAgain') }}
      review={({ oldFees, oldGas, newFees, newGas, check }) => ({
        title,
        text,
        facts: {
          [t('replace.maxFeeNow')]: feeText(oldFees, oldGas),
          [t('replace.newMaxFee')]: feeText(newFees, newGas),
        },
        children: check.reason && (
          <>
            <Notice tone={check.level === 'refuse' ? 'bad' : 'wait'}>{check.reason}</Notice>
            {check.level === 'confirm' && (
              <Check checked={agreed} onChange={setAgreed}>
                {t('replace.agree')}
              </Check>
            )}
          </>
        ),
        missing:
          check.level === 'refuse'
            ? check.reason
            : check.level === 'confirm' && !agreed
              ? t('replace.missingAgree')
              : undefined,
        note: t('replace.mostCost'),
        button: t(cancel ? 'replace.signCancel' : 'replace.signSpeedup'),
        doing: t('replace.working'),
      })}
      done={(winner) => ({ title: t(`pending.state.${winner}`) })}
      unsent={() => ({ title: t('replace.unsent') })}
      receiptUrl={(hash) => transactionPage(record.chainId, hash)}
    />
  )
}

type Winner = 'done' | 'canceled'

function endingOf(outcome: SentLook): Ending<Winner> | undefined {
  if (!('minedHash' in outcome)) return undefined
  const { state, minedHash } = outcome
  if (state === 'failed') return { is: 'reverted', hash: minedHash }
  return { is: 'done', result: state === 'cancelled' ? 'canceled' : 'done' }
}
