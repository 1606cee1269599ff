import { useState } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { levelInfo } from '#core/pq/bitcoin/layouts/layoutFigures.ts'
import { mainnetDepositCap } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import type { PqbtcKeyView, PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'
import { defaultPqbtcLevel, pickEstimateBackend } from '#pq/bitcoin/search/measurePqbtcDevice.ts'
import { freeVaultIndex } from '#pq/bitcoin/spend/freeVaultIndex.ts'
import { type CurrentLevel, isEarlierLevel, levelKind } from '#pq/bitcoin/spend/vaultLevels.ts'

import { ReceiveAddress } from './ReceiveAddress.tsx'
import { usePqbtcT } from './texts.ts'
import type { Vault } from './useVault.ts'
import { btcText, estimateWords, levelBadge } from './vaultWords.ts'

const LEVELS: readonly CurrentLevel[] = ['fast2', 'slow2']

export function ReceiveTab({ vault, view }: { vault: Vault; view: PqbtcVaultView }) {
  const t = usePqbtcT()
  const { device, network } = vault
  const [chosen, setChosen] = useState<CurrentLevel>()
  const level = chosen ?? defaultPqbtcLevel(device)
  const timeOf = (one: CurrentLevel) =>
    device
      ? t('level.onDevice', estimateWords(pickEstimateBackend(device, levelInfo(one).expectedTries).estimate))
      : t('level.measuring')
  const key = vault.held && vault.shown && receiveKey(view, level, vault.held, vault.shown)
  const cap = mainnetDepositCap(network, view.balance + view.rescue)
  const hasEarlier = view.keys.some((one) => isEarlierLevel(one.level) && one.coins.length > 0)
  return (
    <>
      <RadioRows
        label={t('level.choose')}
        rows={LEVELS.map((one) => ({
          id: one,
          name: levelBadge(one),
          note: joinSentences(t(`level.${levelKind(one)}Detail`), timeOf(one)),
        }))}
        chosen={level}
        onChoose={setChosen}
      />
      <p className="z-note">{joinSentences(t('level.both'), t('level.fixed'))}</p>
      {hasEarlier && <Notice icon="info">{t('level.earlierNote')}</Notice>}
      {cap?.over ? (
        <WarningBox title={t('recv.capOver', { cap: btcText(cap.capSats) })}>
          {t('recv.capReason')}
        </WarningBox>
      ) : key ? (
        <ReceiveAddress key={key.keyId} vault={vault} address={key}>
          {cap ? (
            <Notice icon="info">
              {joinSentences(t('recv.cap', { cap: btcText(cap.capSats) }), t('recv.capReason'))}
            </Notice>
          ) : (
            <WarningBox tone="wait">{t(network === 'mainnet' ? 'recv.mainnet' : 'recv.testnet')}</WarningBox>
          )}
          <p className="z-note">{t('recv.moveIn')}</p>
        </ReceiveAddress>
      ) : (
        <GhostRows count={1} />
      )}
    </>
  )
}

/** The first that nobody may have yet, or the next one where the scan has seen no such key. */
function receiveKey(
  view: PqbtcVaultView,
  level: CurrentLevel,
  held: ReadonlySet<string>,
  shown: ReadonlySet<string>,
): PqbtcKeyView | undefined {
  const first = (taken: ReadonlySet<string>) => {
    const index = freeVaultIndex(view, level, taken)
    return view.keys.find((one) => one.level === level && one.index === index)
  }
  return first(new Set([...held, ...shown])) ?? first(held)
}
