import { commonT } from '#app/i18n/common.ts'
import type { CoinSendPlan, CoinSendRequest } from '#chains/sending/coinSend.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { ChainSendAdapter, ChainSendSummary, RecipientRule } from '#send/chain/chainSendAdapter.ts'
import { sendPanelsT as t } from '#send/chain/texts.ts'

export function recipientOn(name: string, validate: RecipientRule['validate'], minLength = 6): RecipientRule {
  return {
    label: t('shared.recipient'),
    placeholder: t('shared.placeholder', { name }),
    minLength,
    validate,
    invalidText: t('shared.invalidAddress', { name }),
  }
}

/** An adapter's `prepare`, from an engine's. */
export function preparedBy<Plan>(
  account: WalletAccount,
  prepare: (request: CoinSendRequest) => Plan | Promise<Plan>,
): ChainSendAdapter<Plan>['prepare'] {
  return async (to, amountText, sendMax, memo) => prepare({ account, keyring, to, amountText, sendMax, memo })
}

/** A "cap" is the most that the payment can cost. */
export function summaryOf(
  { amountUi, symbol, toAddress, feeUi, usualFeeUi = feeUi }: CoinSendPlan,
  feeSymbol: string,
  fee: 'exact' | 'cap' = 'exact',
): ChainSendSummary {
  const feeLabel = commonT(fee === 'cap' ? 'common.networkFeeMost' : 'common.networkFee')
  return { amountUi, symbol, to: toAddress, feeUi, usualFeeUi, feeSymbol, feeLabel }
}
