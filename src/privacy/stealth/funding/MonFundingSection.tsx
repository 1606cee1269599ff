import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { useTrackedOrders } from '#app/storage/useTrackedOrders.ts'
import { type IntentsOrder, isDone, orderId } from '#intents/core/intentsOrder.ts'
import type { Payer } from '#intents/payIntentsDeposit.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { mailerOf } from '#messaging/mailerOf.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { walletPayer } from '#send/walletPayer.ts'

import { FundingForm } from './FundingForm.tsx'
import { fundingLedger } from './fundingLedger.ts'
import { FundingOrder } from './FundingOrder.tsx'
import { type FundingPlan, type FundingTarget, fundingKey, fundingTokens } from './monFunding.ts'

export interface MonFundingSectionProps {
  account: WalletAccount
  portfolio: Portfolio | undefined
  target: FundingTarget
  onClose: () => void
}

/** Buys MON for an address that the account's own MON would give away: a price, a deposit, and the wait for its arrival. */
export function MonFundingSection({ account, portfolio, target, onClose }: MonFundingSectionProps) {
  const ledger = fundingLedger(account)
  const { orders } = useTrackedOrders(ledger)
  const [opened, setOpened] = useState<{
    order: IntentsOrder
    payer: Payer | undefined
    mostFee?: bigint | undefined
  }>()
  const [wantsAnother, setWantsAnother] = useState(false)
  const catalogue = useQuery({
    queryKey: ['mon-funding-tokens'],
    queryFn: () => fundingTokens(),
    staleTime: 600_000,
    retry: 1,
  })
  const key = useQuery({
    queryKey: ['mon-funding-key', account.id, target.address],
    queryFn: () => fundingKey(mailerOf(account), target),
    gcTime: 0,
  })
  const open = (order: IntentsOrder, { source, quote }: FundingPlan) =>
    setOpened({
      order,
      payer: walletPayer(source),
      mostFee: quote.depositFee?.most,
    })
  // After a reload, too: whoever forgot that they paid would pay again.
  const underway = wantsAnother
    ? undefined
    : orders?.find((order) => order.recipient === key.data && order.depositTx !== undefined && !isDone(order))
  // It stays in sight when it is done.
  if (underway && !opened) setOpened({ order: underway, payer: undefined })
  if (opened)
    return (
      <FundingOrder
        account={account}
        ledger={ledger}
        order={orders?.find((order) => orderId(order) === orderId(opened.order)) ?? opened.order}
        label={target.label}
        payer={opened.payer}
        mostFee={opened.mostFee}
        onAnother={() => {
          setOpened(undefined)
          setWantsAnother(true)
        }}
        onClose={onClose}
      />
    )
  return (
    <FundingForm
      account={account}
      portfolio={portfolio}
      target={target}
      catalogue={catalogue}
      ledger={ledger}
      onOpened={open}
      onClose={onClose}
    />
  )
}
