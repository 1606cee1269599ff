/*
 * Moves money from the public account into the pool: a form for token, amount and prepaying, then
 * a review of the quote, then the transaction. The shared flow drives it: planning checks for an
 * open deposit and fetches a quote, the review renders that quote, and acting executes the very
 * same one. A verdict other than ok blocks the deposit at the review, while a high fee just adds a
 * warning.
 */
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { transactionT } from '#app/i18n/transactionTexts.ts'
import { Check } from '#app/ui/Check.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { networkFeeFact } from '#chains/networkFeeFact.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { feeBeside, isFeeDear } from '#core/chains/isFeeDear.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { JobDone } from '#lib/runJob.ts'
import { depositVerdictText } from '#privacy/pool/deposit/depositVerdictText.ts'
import { assertNoOpenDeposit, executeDeposit } from '#privacy/pool/deposit/executeDeposit.ts'
import { type DepositQuote, quoteDeposit } from '#privacy/pool/deposit/quoteDeposit.ts'
import { PayingAccount } from '#send/PayingAccount.tsx'
import { useHomePrices } from '#send/rules/useHomePrices.ts'

import { PoolMark } from './PoolMark.tsx'
import type { PoolSheetProps } from './poolSheet.ts'
import { poolWorth } from './poolWorth.ts'
import { shownAmount } from './shownAmount.ts'
import { useDzT } from './texts.ts'
import { usePoolAmount } from './usePoolAmount.tsx'

export function DepositSheet({ network, owner, tokens, onClose }: PoolSheetProps) {
  const t = useDzT()
  const common = useCommonT()
  const { coinPriceOf } = useHomePrices(owner.account)
  const [prepay, setPrepay] = useState(true)
  // No private balances are passed, since a deposit spends money that is still outside the pool.
  const { token, amount, shown, missing, fields } = usePoolAmount(tokens, undefined, t('dz.asset'))
  const { label, nativeSymbol, reserveNative } = network
  // The wallet's own price for the network coin comes first; the price of the native token in the
  // pool's list stands in when there is none.
  const coinUsd = coinPriceOf(network.zelvarChainId) ?? tokens.find(({ isNative }) => isNative)?.usd
  // Weighs a network fee against the amount sent, both turned from raw units into display numbers.
  // The fee is in the network coin and so has 18 decimals: 20,000,000 raw USDC with 6 decimals is
  // 20, a fee of 10^16 raw is 0.01. A price that is unknown or zero makes the dollar side null,
  // and where no comparison comes out there is no warning.
  const isDear = (raw: bigint, feeRaw: bigint) => {
    const [amount, fee] = [displayNumber(raw, token.decimals), displayNumber(feeRaw, 18)]
    const paid = feeBeside(
      { amount: fee, usd: coinUsd ? fee * coinUsd : null },
      { amount, usd: token.usd ? amount * token.usd : null },
      token.isNative,
    )
    return paid !== undefined && isFeeDear(paid)
  }
  const flow = useFlow<DepositQuote, JobDone>({
    plan: async () => {
      // Runs before the quote, so an earlier deposit that is still open ends the planning here
      // instead of leading to a review the user could confirm a second time.
      await assertNoOpenDeposit(network, owner.account.evmAddress)
      return quoteDeposit(network, owner, token, amount, prepay)
    },
    // The quote carries its own expiry; the flow needs it to know how long the reviewed figures
    // hold.
    goodUntilMs: ({ expiresAtMs }) => expiresAtMs,
    // The quote goes in twice: as the argument that says what to deposit, and as the intent tied
    // to this sender.
    act: (quote, onProgress) =>
      executeDeposit(network, { ...owner, intent: quote, onProgress }, token, quote),
  })
  // In the review the lead amount is formatted with an empty symbol and trimmed, because the
  // symbol is passed separately. The fee warning counts the gas escrow plus the estimated network
  // fee, or zero when there is no estimate. A total appears for the native token alone: the escrow
  // is paid in the network coin, so adding it to an amount of another token would mix units.
  // Setting missing to the verdict's text is what blocks the button. A deposit is an ordinary
  // chain transaction, so it has a receipt page.
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{
        title: t('dz.tab.deposit'),
        text: t('dz.desc.deposit', { network: label }),
        button: common('act.review'),
        missing,
        children: (
          <>
            {fields}
            {token.isNative && reserveNative > 0 && (
              <Notice icon="info">
                {t('dz.keepReserve', { amount: reserveNative, symbol: nativeSymbol, network: label })}
              </Notice>
            )}
            <Check checked={prepay} onChange={setPrepay}>
              {t('dz.prepay')}
            </Check>
          </>
        ),
      }}
      review={({ plan, gasEscrow, check, registered, networkFee }) => ({
        title: t('dz.check'),
        lead: {
          mark: <PoolMark network={network} token={token} />,
          amount: shownAmount(plan.send, { ...token, symbol: '' }).trim(),
          symbol: token.symbol,
          label: t('dz.youSend'),
          note: poolWorth(plan.send, token, network),
        },
        children: (
          <>
            {check.verdict !== 'ok' && <WarningBox tone="bad">{depositVerdictText(check)}</WarningBox>}
            {isDear(plan.send, gasEscrow + (networkFee?.about ?? 0n)) && (
              <WarningBox tone="bad">{transactionT('pending.fee.overHalfPayment')}</WarningBox>
            )}
          </>
        ),
        facts: {
          [common('common.from')]: (
            <PayingAccount account={owner.account} address={owner.account.evmAddress} />
          ),
          [t('dz.q.lands')]: shown,
          [t('dz.q.depositFee')]: shownAmount(plan.depositFee, token),
          [t('dz.q.prepaid')]:
            plan.prepaidWithdrawalFee > 0n && shownAmount(plan.prepaidWithdrawalFee, token),
          [t('dz.q.gasEscrow')]: shownAmount(gasEscrow, { decimals: 18, symbol: nativeSymbol }),
          [t('dz.q.total')]: token.isNative && shownAmount(plan.send + gasEscrow, token),
          ...(networkFee &&
            networkFeeFact(networkFee, network.zelvarChainId, coinPriceOf(network.zelvarChainId))),
        },
        note: registered ? undefined : t('dz.q.includesReg'),
        missing: check.verdict === 'ok' ? undefined : depositVerdictText(check),
        button: t('dz.btn.deposit', { amount: shown }),
        doing: t('dz.status.deposit'),
      })}
      done={() => ({ title: t('dz.done.deposit', { amount: shown }), text: t('dz.done.depositText') })}
      receiptUrl={(hash) => transactionPage(network.zelvarChainId, hash)}
    />
  )
}
