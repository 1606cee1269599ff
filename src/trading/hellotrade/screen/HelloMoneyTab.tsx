import { useState } from 'react'

import { toast } from '#app/ui/toast.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { UserError } from '#lib/UserError.ts'
import { depositHelloTradeMargin, withdrawHelloTradeMargin } from '#trading/hellotrade/client/rest.ts'
import { centsText, exceeds } from '#trading/perps/core/perpMaths.ts'
import { MoneyTab } from '#trading/perps/screen/MoneyTab.tsx'
import { usePerpsT } from '#trading/perps/texts.ts'

import { useHelloT } from './texts.ts'
import { type HelloTrade, VENUE } from './useHelloTrade.ts'

export function HelloMoneyTab({
  hello: { trader, desk, summary, walletUsd, readWallet, mayTrade },
}: {
  hello: HelloTrade
}) {
  const t = useHelloT()
  const perps = usePerpsT()
  const [depositText, setDepositText] = useState('')
  const [withdrawText, setWithdrawText] = useState('')
  const amountOf = (text: string) => {
    const amount = centsText(text)
    if (Number(amount) === 0) throw new UserError(t('hello.err.enterAmount'))
    return { amount, usd: Number(amount) }
  }

  const deposit = () =>
    desk.run(perps('status.signingDeposit'), async ({ once }) => {
      const { amount, usd } = amountOf(depositText)
      const { data: held } = await readWallet()
      if (held !== undefined && exceeds(usd, held)) throw new UserError(perps('err.moreThanWallet'))
      await once({ kind: 'deposit', what: formatUsd(usd) }, () => depositHelloTradeMargin(trader, amount))
      toast(t('hello.toast.depositSubmitted'), 'info', 5000)
      setDepositText('')
    })
  const withdraw = () =>
    desk.run(perps('status.signingWithdraw'), async ({ once }) => {
      const { amount, usd } = amountOf(withdrawText)
      const free = Number(centsText(summary?.withdrawable ?? 0))
      if (exceeds(usd, free)) throw new UserError(perps('err.onlyFree', { amount: formatUsd(free) }))
      await once({ kind: 'withdrawal', what: formatUsd(usd) }, () => withdrawHelloTradeMargin(trader, amount))
      toast(t('hello.toast.withdrawSubmitted'), 'info', 5000)
      setWithdrawText('')
    })

  const disabled = desk.action.busy || desk.unanswered !== undefined || !mayTrade
  return (
    <MoneyTab
      venue={VENUE}
      network="Monad"
      equityUsd={summary?.accountValue}
      freeUsd={summary?.withdrawable}
      walletUsd={walletUsd}
      deposit={{
        amount: depositText,
        onAmount: setDepositText,
        body: t('hello.money.addBody'),
        disabled,
        send: deposit,
      }}
      withdrawal={{
        amount: withdrawText,
        onAmount: setWithdrawText,
        body: t('hello.money.withdrawBody'),
        disabled: disabled || !summary,
        send: withdraw,
      }}
    />
  )
}
