import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Declined } from '#app/ui/flow/flow.ts'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { monadChain } from '#chains/mail/monadChain.ts'
import { PQ_CONTRACTS } from '#config/deployment/pqAccounts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { Outcome } from '#lib/outcome.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { usePayee } from '#send/rules/usePayee.ts'
import { formatMon } from '#social/format/socialTexts.ts'
import { currentMaxFee } from '#social/personas/guardedFees.ts'
import { withdrawPersona } from '#social/personas/movePersonaMoney.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { personaBalance } from '#social/personas/personaAddress.ts'
import { recipientFault } from '#social/personas/recipientFault.ts'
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
    const fee = 21_000n * price
    const amount = balance > fee ? balance - fee : 0n
    return { amount, fee, send: (options) => withdrawPersona(persona, to, options) }
  },
}

type Plan = Withdrawal & { readonly to: Hex }

/** The account's own post-quantum one, which is a contract on Monad. */
async function isPqAccount({ id, kind }: WalletAccount, contract: string): Promise<boolean> {
  if (kind !== 'hd' || PQ_CONTRACTS === undefined) return false
  const { address } = await keyring.pqAccountInfo(id, 0, 'monad')
  return address.toLowerCase() === contract.toLowerCase()
}

/** Sends all that a persona has to an address that the person types. */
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
  const { party, priceOf } = usePayee(account)
  const inUsd = (wei: bigint) => usdValueOf(wei, 18, priceOf(chain.id, { symbol }))
  const paidFee = (amount: bigint, fee: bigint) => ({
    fee: Number(fee),
    amount: Number(amount),
    feeUsd: inUsd(fee),
  })
  const [typed, setTyped] = useState('')
  const flow = useFlow<Plan, unknown>({
    plan: async () => {
      const to = typed.trim()
      const fault = await recipientFault(chain, address, to, (contract) => isPqAccount(account, contract))
      if (fault) return new Declined(t(`to.${fault}`))
      return { ...(await coin.plan({ ...writer, address }, to as Hex)), to: to as Hex }
    },
    act: (plan, onProgress) => plan.send({ intent: plan, onProgress }),
  })
  const worth = (amount: bigint) => {
    const usd = inUsd(amount)
    return usd === null ? undefined : `≈ ${formatUsd(usd)}`
  }
  const isOwn = (to: Hex) => to.toLowerCase() === account.evmAddress.toLowerCase()
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{
        title: t('withdraw.title'),
        button: common('act.continue'),
        missing: typed.trim() ? undefined : t('withdraw.enter'),
        children: (
          <TextField
            code
            label={t('withdraw.address', { network: chain.name })}
            placeholder={t('withdraw.placeholder')}
            value={typed}
            onChange={setTyped}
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
        party: party(
          {
            network: chain.id,
            networkName: chain.name,
            to,
            coin: 'native',
            isGiven: isOwn(to),
            fee: paidFee(amount, fee),
          },
          [{ tone: 'wait', text: t('withdraw.note') }],
        ),
        facts: { [common('common.networkFee')]: `≈ ${formatMon(fee)} ${symbol}` },
        button: t('withdraw.go'),
        doing: t('withdraw.sending'),
      })}
      done={() => ({ title: t('persona.withdrawn', { symbol }) })}
      receiptUrl={(hash) => `${chain.explorer}/tx/${hash}`}
    />
  )
}
