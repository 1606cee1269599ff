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
import { swapKeys } from '#config/storageKeys/swap.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { kvStore } from '#lib/kvStore.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { PendingSend } from './PendingSend.tsx'
import { recordedOutcome } from './shownSends.ts'
import { usePendingT } from './texts.ts'
import { usePendingRead } from './usePendingRead.ts'
import { usePendingSends } from './usePendingSends.ts'

const ReplaceSheet = lazyScreen(() => import('./ReplaceSheet.tsx').then((file) => file.ReplaceSheet))
const PendingRoutes = lazyScreen<object>(() =>
  import('./PendingRoutes.tsx').then((file) => file.PendingRoutes),
)

/** Whoever has never swapped downloads nothing for it. */
const hasSwapped = () => kvStore.get(swapKeys.routes).then(Boolean, () => false)

/** What the account has on its way. Nothing is drawn when that is nothing. */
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
  const { sends, looks, now } = usePendingSends(account.evmAddress)
  const showsRoutes = usePendingRead(hasSwapped)
  const networks = effectiveNetworks(useSettingsStore())
  const [replacing, replace] = useState<{ record: SentTxRecord; kind: ReplacementKind }>()
  const [all, showAll] = useState(false)
  // On a network that was taken away nobody can look: such a payment stands in the history only.
  const followed = sends.flatMap((record) => {
    const chain = networks.find(({ id }) => id === record.chainId)
    return chain ? [{ record, chain }] : []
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
            {inSight.map(({ record, chain }) => (
              <SteadyBox key={record.id}>
                <PendingSend
                  record={record}
                  chain={chain}
                  outcome={recordedOutcome(record) ?? looks.get(record.id)}
                  latestNonce={looks.get(record.id)?.latestNonce ?? null}
                  now={now}
                  hidden={hidden}
                  onReplace={(kind) => replace({ record, kind })}
                />
              </SteadyBox>
            ))}
          </Rows>
          {replacing && (
            <ReplaceSheet {...replacing} portfolio={portfolio} onClose={() => replace(undefined)} />
          )}
        </Section>
      )}
      {showsRoutes && <PendingRoutes />}
    </SteadyBox>
  )
}

const hasArrived = ({ record }: { record: SentTxRecord }) => recordedOutcome(record)?.state === 'confirmed'
