import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { PLAIN_TRANSFER_GAS } from '#chains/evm/examineCall.ts'
import { currentMaxFee, monadChain } from '#chains/mail/monadChain.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { Outcome } from '#lib/outcome.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { useHomePrices } from '#send/rules/useHomePrices.ts'
import { usePayee } from '#send/rules/usePayee.ts'
import { formatMon } from '#social/format/socialTexts.ts'
import { withdrawPersona } from '#social/personas/movePersonaMoney.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { personaBalance } from '#social/personas/personaAddress.ts'
import type { SendOptions } from '#social/personas/sendAsPersona.ts'
import { useSection } from '#social/screens/useSection.ts'

import { usePersonaT } from './texts.ts'

export interface Withdrawal {
  /** About what arrives, in wei like `fee`. */
  readonly amount: bigint
  readonly fee: bigint
  readonly send: (options: SendOptions) => Promise<Outcome>
}

/** A coin that personas hold for fees. */
export interface FeeCoin {
  readonly symbol: string
  readonly chain: ChainDescriptor
  readonly plan: (persona: Persona & { address: Hex }, to: Hex) => Promise<Withdrawal>
}

const MON: FeeCoin = {
  symbol: 'MON',
  chain: monadChain(),
  plan: async (persona, to) => {
    const [balance, price] = await Promise.all([personaBalance(persona.address), currentMaxFee()])
    const fee = PLAIN_TRANSFER_GAS * price
    const amount = balance > fee ? balance - fee : 0n
    return { amount, fee, send: (options) => withdrawPersona(persona, to, options) }
  },
}

type Plan = Withdrawal & { readonly to: Hex }

export function WithdrawSheet({
  address,
  coin = MON,
  onClose,
}: {
  address: Hex
  coin?: FeeCoin
  onClose: () => void
}) {
  const t = usePersonaT()
  const { symbol, chain } = coin
  const common = useCommonT()
  const { account, writer } = useSection()
  const { look, party, refusalOf } = usePayee(account)
  const { priceOf } = useHomePrices(account)
  const inUsd = (wei: bigint) => usdValueOf(wei, 18, priceOf(chain.id, { symbol }))
  const paidFee = (amount: bigint, fee: bigint) => ({
    fee: Number(fee),
    amount: Number(amount),
    feeUsd: inUsd(fee),
  })
  const [typed, setTyped] = useState('')
  const payeeAt = (to: string) => ({
    network: chain.id,
    networkName: chain.name,
    to,
    // A coin's contract would turn it into what a persona's key can't move.
    from: address,
    isGiven: to.toLowerCase() === account.evmAddress.toLowerCase(),
  })
  const refusal = refusalOf(payeeAt(typed))
  const flow = useFlow<Plan, unknown>({
    plan: async () => {
      const to = typed.trim() as Hex
      const [withdrawal] = await Promise.all([coin.plan({ ...writer, address }, to), look(payeeAt(to))])
      return { ...withdrawal, to }
    },
    act: (plan, onProgress) => plan.send({ intent: plan, onProgress }),
  })
  const worth = (amount: bigint) => {
    const usd = inUsd(amount)
    return usd === null ? undefined : `≈ ${formatUsd(usd)}`
  }
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{
        title: t('withdraw.title'),
        button: common('act.continue'),
        missing: typed.trim() && !refusal ? undefined : t('withdraw.enter'),
        children: (
          <TextField
            code
            label={t('withdraw.address', { network: chain.name })}
            placeholder={t('withdraw.placeholder')}
            value={typed}
            onChange={setTyped}
            error={typed.trim().length > 6 ? refusal : undefined}
          />
        ),
      }}
      review={({ to, amount, fee }) => ({
        title: t('withdraw.confirm'),
        lead: {
          label: t('withdraw.about'),
          mark: <TokenMark chainId={chain.id} address="native" symbol={symbol} />,
          amount: formatMon(amount),
          symbol,
          note: worth(amount),
        },
        party: party({ ...payeeAt(to), fee: paidFee(amount, fee) }, [
          { tone: 'wait', text: t('withdraw.note') },
        ]),
        facts: { [common('common.networkFee')]: `≈ ${formatMon(fee)} ${symbol}` },
        button: t('withdraw.go'),
        doing: t('withdraw.sending'),
      })}
      done={() => ({ title: t('persona.withdrawn', { symbol }) })}
      receiptUrl={(hash) => transactionPage(chain.id, hash)}
    />
  )
}
