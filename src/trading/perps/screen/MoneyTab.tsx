import type { ReactNode } from 'react'

import { Columns } from '#app/ui/Columns.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Section } from '#app/ui/Section.tsx'
import { ActionField } from '#app/ui/trade/ActionField.tsx'
import { formatUsd } from '#lib/format/usd.ts'
import { centsText } from '#trading/perps/core/perpMaths.ts'
import { usePerpsT } from '#trading/perps/texts.ts'

export interface Transfer {
  readonly amount: string
  readonly onAmount: (amount: string) => void
  readonly body: string
  readonly disabled: boolean
  readonly send: () => void
  readonly below?: ReactNode
}

export function MoneyTab({
  venue,
  network,
  equityUsd,
  freeUsd,
  walletUsd,
  deposit,
  withdrawal,
}: Record<'venue' | 'network', string> &
  Record<'equityUsd' | 'freeUsd' | 'walletUsd', number | undefined> &
  Record<'deposit' | 'withdrawal', Transfer>) {
  const t = usePerpsT()
  const spendable = (usd: number | undefined) => formatUsd(usd && Number(centsText(usd)))
  const box = (
    title: string,
    verb: 'deposit' | 'withdraw',
    transfer: Transfer,
    maxUsd: number | undefined,
  ) => (
    <Section title={title}>
      <div className="z-group">
        <ActionField
          label={t(`money.${verb}Label`)}
          value={transfer.amount}
          onChange={transfer.onAmount}
          onMax={() => transfer.onAmount(centsText(maxUsd ?? 0))}
          verb={t(`money.${verb}`)}
          onAct={transfer.send}
          ready={!transfer.disabled && Number(transfer.amount) > 0}
          note={transfer.body}
        />
        {transfer.below}
      </div>
    </Section>
  )
  return (
    <>
      <Facts
        pane
        facts={{
          [t('money.on', { venue })]: formatUsd(equityUsd),
          [t('money.free')]: spendable(freeUsd),
          [t('money.wallet', { network })]: spendable(walletUsd),
        }}
      />
      <Columns>
        {box(t('money.addTitle'), 'deposit', deposit, walletUsd)}
        {box(t('money.withdrawTitle'), 'withdraw', withdrawal, freeUsd)}
      </Columns>
    </>
  )
}
