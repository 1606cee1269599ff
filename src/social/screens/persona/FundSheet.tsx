/*
 * Sends MON from the account of the section to the address of a persona, through one payment flow.
 * The plan asks for a fee that the account can afford besides the amount, the review shows it with
 * the payee, and `act` hands the same plan to fundPersona. Form, review and result are all drawn
 * by the ActionSheet from what the flow holds.
 */
import { parseEther } from 'viem'

import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { PLAIN_TRANSFER_GAS } from '#chains/evm/examineCall.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { payerOn } from '#chains/payments.ts'
import { usePaymentFlow } from '#chains/repeat/usePaymentFlow.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import type { Done } from '#lib/outcome.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { affordableFee } from '#privacy/confidential/contracts/affordableFee.ts'
import { PayingAccount } from '#send/PayingAccount.tsx'
import { usePayee } from '#send/rules/usePayee.ts'
import { formatMon } from '#social/format/socialTexts.ts'
import { fundPersona, funding } from '#social/personas/movePersonaMoney.ts'
import { useSection } from '#social/screens/useSection.ts'

import { usePersonaT } from './texts.ts'

export function FundSheet({
  address,
  amount,
  name,
  onClose,
}: {
  address: Hex
  /** In MON. */
  amount: string
  /** The name of the persona. */
  name: string
  onClose: () => void
}) {
  const t = usePersonaT()
  const common = useCommonT()
  const { account } = useSection()
  const { party } = usePayee(account)
  const receiptUrl = (hash: string) => transactionPage('monad', hash)
  // From here on the amount is counted in wei: "1" becomes 10^18. The texts keep using the string
  // as given.
  const wei = parseEther(amount)
  const flow = usePaymentFlow<{ fee: bigint | undefined }, Done>({
    atOnce: true,
    // Joins who pays with what is paid. The second spread wins where both have the same field.
    pays: () => ({ ...payerOn(monadChain(), account), ...funding(address, wei) }),
    // The fee is worked out together with the value, since both leave the same balance. It may
    // come back undefined, and the review then leaves its row empty.
    plan: async () => ({
      fee: await affordableFee(account.evmAddress, { gas: PLAIN_TRANSFER_GAS, value: wei }),
    }),
    // mostFee is the fee of the plan, the same number that the review shows after "≤". Keep the
    // two together, or the person agrees to another limit than the one in use.
    act: (plan, onProgress) =>
      fundPersona({ account, keyring }, address, wei, { intent: plan, mostFee: plan.fee, onProgress }),
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{ title: t('fund.title'), button: t('fund.sendAnyway', { amount }) }}
      review={({ fee }) => ({
        title: t('fund.check'),
        lead: { mark: <TokenMark chainId="monad" address="native" symbol="MON" />, amount, symbol: 'MON' },
        party: party({ network: 'monad', to: address, name, isGiven: true }, [
          {
            tone: 'wait',
            text: renderRichText(t('fund.warnAddress', { address: shortAddress(account.evmAddress) }), {
              // The translated warning marks its bold words itself, so the address can stand
              // wherever a language needs it.
              b: (words) => <b>{words}</b>,
            }),
          },
        ]),
        facts: {
          [common('common.networkFee')]: fee !== undefined && `≤ ${formatMon(fee)} MON`,
          [common('common.from')]: <PayingAccount account={account} address={account.evmAddress} />,
        },
        button: t('fund.sendAnyway', { amount }),
        doing: t('fund.sending'),
      })}
      done={() => ({ title: t('persona.funded', { amount }) })}
      receiptUrl={receiptUrl}
    />
  )
}
