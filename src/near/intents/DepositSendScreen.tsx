import { broughtBy } from '#intents/broughtBy.ts'
import type { IntentsOrder } from '#intents/core/intentsOrder.ts'
import type { IntentsLedger } from '#intents/intentsLedger.ts'
import { payOrder } from '#intents/payOrder.ts'
import { transferOutcome } from '#intents/transferOutcome.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { holdingSendTarget } from '#portfolio/core/holdingSendTarget.ts'
import { HoldingSendScreen } from '#send/holding/HoldingSendScreen.tsx'

import type { Source } from './readIntentsForm.ts'
import { settleDeposit } from './settleDeposit.ts'

/** A deposit through its chain's own send screen, which reviews the fee. The ledger still gets the hash first. */
export function DepositSendScreen({
  account,
  ledger,
  order,
  source,
  onClose,
}: {
  account: WalletAccount
  ledger: IntentsLedger
  order: IntentsOrder
  source: Extract<Source, { via: 'holding' }>
  onClose: () => void
}) {
  const target = holdingSendTarget(source.holding)
  if (!target) return null
  return (
    <HoldingSendScreen
      target={target}
      account={account}
      max={source.balance}
      maxRaw={source.raw}
      initialTo={order.depositAddress}
      initialName="NEAR Intents"
      initialAmount={order.amount}
      initialMemo={order.depositMemo}
      gets={broughtBy(order, account)}
      payThrough={(send, onProgress) =>
        settleDeposit(
          order,
          source,
          payOrder(ledger, order, (told) => transferOutcome(send, told), onProgress),
        )
      }
      onClose={onClose}
    />
  )
}
