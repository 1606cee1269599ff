import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Declined } from '#app/ui/flow/flow.ts'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { monadChain } from '#chains/mail/monadChain.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Done } from '#lib/outcome.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { formatMon } from '#social/format/socialTexts.ts'
import { currentMaxFee } from '#social/personas/guardedFees.ts'
import { withdrawPersona } from '#social/personas/movePersonaMoney.ts'
import { personaBalance } from '#social/personas/personaAddress.ts'
import { useSection } from '#social/screens/useSection.ts'

import { usePersonaT } from './texts.ts'

interface Plan {
  readonly to: Hex
  readonly balance: bigint
  readonly fee: bigint
}

/** Sends all that a persona has to an address that the person types. */
export function WithdrawSheet({ address, onClose }: { address: Hex; onClose: () => void }) {
  const t = usePersonaT()
  const common = useCommonT()
  const { account, writer } = useSection()
  const [typed, setTyped] = useState('')
  const flow = useFlow<Plan, Done>({
    plan: async () => {
      const to = typed.trim()
      if (!/^0x[0-9a-fA-F]{40}$/.test(to)) return new Declined(t('persona.badAddress'))
      const [balance, price] = await Promise.all([personaBalance(address), currentMaxFee()])
      return { to: to as Hex, balance, fee: 21_000n * price }
    },
    act: (plan, onProgress) => withdrawPersona(writer, plan.to, { intent: plan, onProgress }),
  })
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
            label={t('withdraw.address')}
            placeholder={t('withdraw.placeholder')}
            value={typed}
            onChange={setTyped}
          />
        ),
      }}
      review={({ to, balance, fee }) => ({
        title: t('withdraw.confirm'),
        lead: {
          label: t('withdraw.about'),
          mark: <TokenMark chainId="monad" address="native" symbol="MON" />,
          amount: formatMon(balance > fee ? balance - fee : 0n),
          symbol: 'MON',
        },
        party: {
          label: common('common.to'),
          name: t(isOwn(to) ? 'withdraw.own' : 'withdraw.stranger'),
          address: to,
          stranger: true,
        },
        children: <WarningBox>{t('withdraw.note')}</WarningBox>,
        facts: { [common('common.networkFee')]: `≈ ${formatMon(fee)} MON` },
        button: t('withdraw.go'),
        doing: t('withdraw.sending'),
      })}
      done={() => ({ title: t('persona.withdrawn') })}
      receiptUrl={(hash) => `${monadChain().explorer}/tx/${hash}`}
    />
  )
}
