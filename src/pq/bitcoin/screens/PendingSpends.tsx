import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { shortAddress } from '#lib/format/address.ts'
import { pqbtcExplorerTx } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import type { PqbtcKeyView, PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'
import { broadcastIgnoringKnown } from '#pq/bitcoin/spend/broadcastIgnoringKnown.ts'

import { SpeedUpSheet } from './SpeedUpSheet.tsx'
import { usePqbtcT } from './texts.ts'
import type { Vault } from './useVault.ts'
import type { VaultSpending } from './useVaultSpend.ts'
import { btcText, levelBadge, vaultProblem } from './vaultWords.ts'

export function PendingSpends({
  vault,
  view,
  spending,
  problem,
}: {
  vault: Vault
  view: PqbtcVaultView
  spending: VaultSpending
  /** Why one can't go on. */
  problem: string | undefined
}) {
  const t = usePqbtcT()
  const isPlanning = spending.flow.now.at === 'quoting'
  const [said, setSaid] = useState<{ tone: 'good' | 'bad'; text: string }>()
  const [speeding, setSpeeding] = useState<PqbtcKeyView>()
  const { busy, run } = useRun({
    onStart: () => setSaid(undefined),
    onError: (error) => setSaid({ tone: 'bad', text: vaultProblem(error) }),
  })
  const offerAgain = async (key: PqbtcKeyView) => {
    const spend = await vault.handle.resend(key)
    if (spend) await broadcastIgnoringKnown(vault.source, spend)
    setSaid(
      spend ? { tone: 'good', text: t('pending.offered') } : { tone: 'bad', text: t('pending.notSeen') },
    )
    vault.refresh()
  }
  const open = view.keys.filter(({ state }) => state === 'planned' || state === 'sending')
  if (open.length === 0 && !said) return null
  return (
    <Section title={t('pending.title')}>
      <div className="z-group">
        {open.map((key) => (
          <Pane key={key.keyId}>
            <PaymentLine vault={vault} view={view} payment={key} />
            {key.state === 'planned' ? (
              <>
                <div className="z-pair">
                  <Button disabled={busy} busy={isPlanning} onClick={() => spending.resume(key)}>
                    {t('pending.resume')}
                  </Button>
                  <Button
                    intent="ghost"
                    disabled={isPlanning}
                    busy={busy}
                    onClick={() => void run(() => spending.drop(key))}
                  >
                    {t('pending.drop')}
                  </Button>
                </div>
                <p className="z-note">{t('pending.dropNote')}</p>
              </>
            ) : (
              <div className="z-pair">
                <Button disabled={busy} onClick={() => setSpeeding(key)}>
                  {t('pending.speedUp')}
                </Button>
                <Button intent="ghost" busy={busy} onClick={() => void run(() => offerAgain(key))}>
                  {t('pending.rebroadcast')}
                </Button>
              </div>
            )}
          </Pane>
        ))}
        {said && <Notice tone={said.tone}>{said.text}</Notice>}
        {problem && <Notice tone="bad">{problem}</Notice>}
      </div>
      {speeding && <SpeedUpSheet vault={vault} payment={speeding} onClose={() => setSpeeding(undefined)} />}
    </Section>
  )
}

function PaymentLine({
  vault,
  view,
  payment: { state, payment, address, level, spendTxid, isTaken },
}: {
  vault: Vault
  view: PqbtcVaultView
  payment: PqbtcKeyView
}) {
  const t = usePqbtcT()
  const isSeen = isTaken ?? view.history.some(({ txid }) => txid === spendTxid)
  const status = state === 'planned' ? 'planned' : isSeen ? 'sending' : 'notSeen'
  const what = payment
    ? t('pending.to', { amount: btcText(payment.sats), address: shortAddress(payment.to) })
    : shortAddress(address)
  return (
    <div>
      <p className="z-text">
        <b>{what}</b>
      </p>
      <p className="z-note">{t(`pending.${status}`)}</p>
      <p className="z-note">
        {levelBadge(level)}{' '}
        {spendTxid !== undefined && (
          <ReceiptLink hash={spendTxid} href={pqbtcExplorerTx(vault.network, spendTxid)} />
        )}
      </p>
    </div>
  )
}
