import { useState } from 'react'

import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { SteadyBox } from '#app/ui/SteadyBox.tsx'
import type { ReplacementKind } from '#chains/evm/replacement.ts'
import type { SentTxRecord } from '#chains/evm/sentTransaction.ts'
import { recordedLook } from '#chains/lookAtPayment.ts'
import type { Payment } from '#chains/payments.ts'
import { coinNetwork } from '#core/chains/coinNetworks.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { PendingPayment } from './PendingPayment.tsx'
import { usePendingT } from './texts.ts'
import { usePendingPayments } from './usePendingPayments.ts'

const ReplaceSheet = lazyScreen(() => import('./ReplaceSheet.tsx').then((file) => file.ReplaceSheet))

export function PendingStrip({
  account,
  portfolio,
  hidden = false,
}: {
  account: WalletAccount
  portfolio: Portfolio | undefined
  /** The person covers sums. */
  hidden?: boolean
}) {
  const t = usePendingT()
  const { payments, looks, sent, now } = usePendingPayments(account)
  const networks = effectiveNetworks(useSettingsStore())
  const [replacing, replace] = useState<{ record: SentTxRecord; kind: ReplacementKind }>()
  const [all, showAll] = useState(false)
  // On a network that was taken away nobody can look: such a payment stands in the history only.
  const followed = payments.flatMap((payment) => {
    const { name } = networks.find(({ id }) => id === payment.network) ?? coinNetwork(payment.network) ?? {}
    return name ? [{ payment, network: name, look: recordedLook(payment) ?? looks.get(payment.id) }] : []
  })
  // One that has arrived is news; several would stand between a person and their money.
  const news = followed.find(hasArrived)
  const inSight = all ? followed : followed.filter((one) => one === news || !hasArrived(one))
  return (
    <SteadyBox>
      {followed.length > 0 && (
        <Section
          title={t('pending.heading')}
          aside={
            inSight.length < followed.length && (
              <LinkButton onClick={() => showAll(true)}>
                {t('pending.all', { count: followed.length })}
              </LinkButton>
            )
          }
        >
          <Rows>
            {inSight.map(({ payment, network, look }) => {
              const record = sent.get(payment.id)
              return (
                <SteadyBox key={payment.id}>
                  <PendingPayment
                    payment={payment}
                    network={network}
                    look={look}
                    record={record}
                    now={now}
                    hidden={hidden}
                    onReplace={(kind) => record && replace({ record, kind })}
                  />
                </SteadyBox>
              )
            })}
          </Rows>
          {replacing && (
            <ReplaceSheet {...replacing} portfolio={portfolio} onClose={() => replace(undefined)} />
          )}
        </Section>
      )}
    </SteadyBox>
  )
}

const hasArrived = ({ payment }: { payment: Payment }) =>
  payment.end?.is === 'done' && payment.use !== 'begun'
