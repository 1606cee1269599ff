/*
 * Backs the form that moves USDC between the wallet and the venue. The wallet's balances are read
 * without a repeat interval, so the hook rereads them itself: before a deposit is signed, after
 * one is done, and some minutes after a withdrawal. A deposit runs in its own action and returns
 * its refusals, while a withdrawal runs through the shared desk and throws them. Both turn the
 * typed text into cents first.
 */
import { useEffect, useState } from 'react'

import { Declined } from '#app/ui/flow/flow.ts'
import { useAction } from '#app/ui/flow/useAction.ts'
import { toast } from '#app/ui/toast.ts'
import type { WithReceipt } from '#chains/evm/followCall.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { JobDone } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'
import { arbitrumBalances, deposit } from '#trading/hyperliquid/client/deposit.ts'
import { withdraw } from '#trading/hyperliquid/client/exchange.ts'
import {
  MIN_DEPOSIT_TOTAL_USD,
  MIN_DEPOSIT_USD,
  USDC_DECIMALS,
  WITHDRAW_FEE_USD,
} from '#trading/hyperliquid/core/constants.ts'
import { depositSplit } from '#trading/hyperliquid/core/depositSplit.ts'
import { centsText, exceeds } from '#trading/perps/core/perpMaths.ts'
import { useVenueQuery } from '#trading/perps/screen/useVenueQuery.ts'
import { usePerpsT } from '#trading/perps/texts.ts'

import { useHyperliquidT } from './texts.ts'
import { type Hyperliquid, VENUE } from './useHyperliquid.ts'

export const MIN_DEPOSIT_TEXT = MIN_DEPOSIT_TOTAL_USD.toFixed(2)
const WITHDRAWAL_TAKES_MS = 240_000

/**
 * The minimum is held against what is left after `depositSplit`, not against the typed amount.
 * `paidAhead` is undefined until the wallet has been read.
 */
export const isTooSmall = (amount: string, paidAhead: bigint | undefined): boolean =>
  displayNumber(depositSplit(amount, paidAhead).net, USDC_DECIMALS) < MIN_DEPOSIT_USD

export type HlMoney = ReturnType<typeof useHlMoney>

export function useHlMoney({ trader, desk, view }: Hyperliquid) {
  const t = useHyperliquidT()
  const perps = usePerpsT()
  const address = trader.account.evmAddress
  const { data: wallet, refetch: readWallet } = useVenueQuery(
    [VENUE, 'wallet', address],
    () => arbitrumBalances(address),
    false,
  )
  const [depositText, setDepositText] = useState('')
  const [withdrawText, setWithdrawText] = useState('')
  const [withdrawals, setWithdrawals] = useState(0)
  // The wallet is read again 240 seconds after a withdrawal, when the money should be there.
  // Another withdrawal in that time clears the running timer and starts a new one, and unmounting
  // drops it.
  useEffect(() => {
    if (withdrawals === 0) return undefined
    const timer = setTimeout(() => void readWallet(), WITHDRAWAL_TAKES_MS)
    return () => clearTimeout(timer)
  }, [withdrawals, readWallet])

  // An action of its own: a deposit that hangs or stops halfway must not keep a position from being closed.
  const depositing = useAction<JobDone<WithReceipt>>({
    onDone: () => {
      toast(t('hl.toast.depositSent'), 'info', 6000)
      setDepositText('')
      void Promise.all([readWallet(), desk.refresh()])
    },
  })

  const sendDeposit = () =>
    depositing.run(async (onProgress) => {
      const amount = centsText(depositText)
      if (isTooSmall(amount, wallet?.paidAhead))
        return new Declined(t('hl.err.minDeposit', { min: MIN_DEPOSIT_TEXT }))
      onProgress({ doing: perps('status.signingDeposit') })
      // Money may have come since the panel opened.
      const { data: now } = await readWallet()
      if (now && exceeds(Number(amount), now.usdc)) return new Declined(perps('err.moreThanWallet'))
      if (now?.eth === 0) return new Declined(t('hl.money.noGas'))
      const about = { kind: 'deposit', what: formatUsd(Number(amount)) } as const
      // The refresh runs whether the deposit succeeds or fails, because a job that stops halfway
      // may already have sent something.
      return desk
        .guard<JobDone<WithReceipt>>(about, () => deposit(trader, amount, onProgress))
        .finally(desk.refresh)
    })

  const sendWithdrawal = () =>
    desk.run(perps('status.signingWithdraw'), async ({ once }) => {
      const amount = centsText(withdrawText)
      // Without an account reading, 0 counts as free.
      const free = view?.free ?? 0
      // An amount equal to the fee is refused too, since nothing would be left of it.
      if (Number(amount) <= WITHDRAW_FEE_USD)
        throw new UserError(t('hl.err.minWithdraw', { fee: formatUsd(WITHDRAW_FEE_USD) }))
      if (exceeds(Number(amount), free))
        throw new UserError(perps('err.onlyFree', { amount: formatUsd(Number(centsText(free))) }))
      // Counted before the send, so the later wallet read is set up even when the send throws.
      setWithdrawals(withdrawals + 1)
      await once({ kind: 'withdrawal', what: formatUsd(Number(amount)) }, () =>
        withdraw(trader, address, amount),
      )
      toast(t('hl.toast.withdrawSent'), 'info', 6000)
      setWithdrawText('')
    })

  return {
    wallet,
    depositing,
    depositText,
    setDepositText,
    sendDeposit,
    withdrawText,
    setWithdrawText,
    sendWithdrawal,
  }
}
