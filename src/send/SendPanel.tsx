import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { AddressText } from '#app/ui/AddressText.tsx'
import { AmountField } from '#app/ui/AmountField.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { chainById } from '#chains/core/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { normalizeAmountText, sanitizeAmountInput } from '#lib/amounts/amountInput.ts'
import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import { makeTransfer, planTransfer, type Transfer } from './evmTransfer.ts'
import { useSendT } from './texts.ts'

export interface SendPanelProps {
  account: WalletAccount
  portfolio: Portfolio | undefined
  initial: PortfolioRow | undefined
  initialTo: string | undefined
  initialAmount: string | undefined
  onClose: () => void
}

/** Sends one holding of the account to an address on its network. */
export function SendPanel({
  account,
  portfolio,
  initial,
  initialTo = '',
  initialAmount,
  onClose,
}: SendPanelProps) {
  const t = useSendT()
  const queries = useQueryClient()
  const row = initial ?? portfolio?.rows[0]
  const chain = row && chainById(row.chainId)
  const [to, setTo] = useState(initialTo)
  const [amount, setAmount] = useState(() => normalizeAmountText(initialAmount))
  const raw = row ? parseAmount(amount, row.token.decimals) : 'empty'
  const sum = row ? `${formatAmount(Number(amount))} ${row.token.symbol}` : ''
  const flow = useFlow<Transfer, Hex>({
    plan: async () => {
      if (!row || !chain || typeof raw !== 'bigint') throw new Error('This form is not complete')
      return planTransfer({ account, chain, row, to: to as Hex, raw })
    },
    act: async (transfer, tell) => {
      const hash = await makeTransfer(transfer, tell)
      void queries.invalidateQueries({ queryKey: ['portfolio'] })
      return hash
    },
  })
  if (!row || !chain) return null
  const { symbol, decimals } = row.token
  const available = { amount: amountText(row.raw, decimals, 6), symbol, chain: chain.name }
  const valid = /^0x[0-9a-f]{40}$/i.test(to)
  const over = typeof raw === 'bigint' && raw > row.raw
  const sumOf = ({ raw: sent }: Transfer) => `${amountText(sent, decimals)} ${symbol}`
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{
        title: t('form.title', { symbol }),
        button: t('review.title', { sum: typeof raw === 'bigint' ? sum : symbol }),
        missing: !valid
          ? t('form.missingTo')
          : typeof raw !== 'bigint' || raw === 0n || over
            ? t('form.missingAmount')
            : undefined,
        children: (
          <>
            <TextField
              label={t('form.to')}
              code
              value={to}
              onChange={(text) => setTo(text.trim())}
              placeholder={t('form.toPlaceholder', { chain: chain.name })}
              error={to.length > 6 && !valid && t('form.badAddress', { chain: chain.name })}
            />
            <AmountField
              label={t('form.amount')}
              unit={symbol}
              value={amount}
              onChange={(text) => setAmount(sanitizeAmountInput(text))}
              note={t('form.available', available)}
              error={
                over
                  ? t('form.overBalance', available)
                  : raw === 'tooFine' && t('form.tooFine', { symbol, decimals })
              }
            />
          </>
        ),
      }}
      review={(transfer) => ({
        title: t('review.title', { sum: sumOf(transfer) }),
        text: <AddressText address={transfer.to} />,
        facts: {
          [t('review.fee')]: `${formatAmount(transfer.plan.gasCostUi, 6)} ${transfer.plan.gasSymbol}`,
        },
        button: t('review.confirm', { sum: sumOf(transfer) }),
        doing: t('status.preparing'),
        back: t('review.change'),
      })}
      done={(_, transfer) => ({
        title: t('done.title', { to: shortAddress(transfer.to), sum: sumOf(transfer) }),
      })}
      receiptUrl={(hash) => `${chain.explorer}/tx/${hash}`}
    />
  )
}
