import { commonT } from '#app/i18n/common.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { executeNearSend, type NearSendPlan, prepareNearSend } from '#chains/near/nearSend.ts'
import { isValidNearAccount } from '#core/chains/near/nearAccountId.ts'
import { NEAR_DECIMALS } from '#core/chains/near/nearCosts.ts'
import { isBuiltInNearToken, type NearToken } from '#core/chains/near/nearTokens.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { ChainSendAdapter } from '#send/chain/chainSendAdapter.ts'
import { ChainSendPanel, type ChainSendProps } from '#send/chain/ChainSendPanel.tsx'

import { useNearSendT } from './texts.ts'

const inNear = (yocto: bigint) => displayNumber(yocto, NEAR_DECIMALS)

/** `note` stands under the amount in place of the usual one. */
export function NearSendPanel({
  token,
  note,
  ...props
}: ChainSendProps & { token?: NearToken | undefined; note?: string | undefined }) {
  const t = useNearSendT()
  const adapter: ChainSendAdapter<NearSendPlan> = {
    symbol: token?.symbol ?? 'NEAR',
    network: 'near',
    payer: props.account.nearAddress,
    token: token && !isBuiltInNearToken(token.contractId) ? token.contractId : undefined,
    displayDigits: 6,
    amountDecimals: token?.decimals ?? NEAR_DECIMALS,
    recipient: {
      label: t('send.recipientLabel'),
      placeholder: t('send.recipientPlaceholder'),
      minLength: 2,
      validate: (text) => isValidNearAccount(text.toLowerCase()),
      invalidText: t('send.invalid'),
      rememberAs: (text) => text.toLowerCase(),
    },
    maxMode: token ? 'fill' : 'whole-balance',
    amountNote: note ?? t(token ? 'send.noteToken' : 'send.noteNative'),
    prepare: (to, amountText, sendMax) =>
      prepareNearSend({ account: props.account, keyring, to, amountText, sendMax, token }),
    summary: (plan) => ({
      amountUi: displayNumber(plan.amountRaw, plan.decimals),
      symbol: plan.symbol,
      to: plan.toAccount,
      feeUi: inNear(plan.feeYocto),
      feeSymbol: 'NEAR',
      feeLabel: commonT('common.networkFeeMost'),
      notes: (
        <>
          {plan.createsAccount && <Notice icon="info">{t('send.createsAccount')}</Notice>}
          {plan.registersRecipient && (
            <Notice icon="info">
              {t('send.registers', { amount: formatAmount(inNear(plan.storageDepositYocto), 6) })}
            </Notice>
          )}
        </>
      ),
    }),
    execute: (plan, onProgress) => executeNearSend(plan, { onProgress }),
  }
  return <ChainSendPanel adapter={adapter} {...props} />
}
