/*
 * Makes a key for one relic, shows it, and keeps the form incomplete until the same key was
 * entered again. The flow then reads the relic's secret through relicInHand and runs the commit
 * that was made together with the key. The key card comes back on each later screen where the NFT
 * may already depend on it: done, pending and unsure.
 */
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { KeyCard } from '#privacy/offlineKeys/KeyCard.tsx'
import { KeyInput } from '#privacy/offlineKeys/KeyInput.tsx'
import { normalizeKeyText } from '#privacy/offlineKeys/normalizeKeyText.ts'
import { prepareHandOver } from '#privacy/relics/relicKeys.ts'
import { VAULT_FEE } from '#privacy/relics/vault.ts'

import { RelicRow } from './RelicRow.tsx'
import { startsWith } from './startsWith.ts'
import { useCdrT } from './texts.ts'
import { type RelicSheetProps, relicInHand, useRelicMove } from './useRelicMove.ts'
import { vaultFacts } from './vaultFacts.ts'

/** Puts an NFT into a fresh key. It moves only once the key was typed back: without that text it would be lost. */
export function HandOverSheet({ owner, relic, shown, onClose }: RelicSheetProps) {
  const t = useCdrT()
  const common = useCommonT()
  // The initializer form matters: key and commit belong together and must stay the same for as
  // long as the sheet is mounted. A plain call in the body would prepare another pair at each
  // render, so the key already written down would no longer match.
  const [{ key, commit }] = useState(() => prepareHandOver(relic.relicId))
  const [typed, setTyped] = useState('')
  // Only the typed side is normalized, so the comparison relies on prepareHandOver giving its key
  // in that same normal form.
  const isSaved = normalizeKeyText(typed) === key
  const flow = useRelicMove({ owner, inHand: () => relicInHand(owner, relic), move: commit })
  const card = <KeyCard text={key} label={t('cdr.hand.keyLabel')} />
  // When it isn't known whether the transaction went through, the key may already be the only way
  // to the NFT. So pending and unsure share this text and show the key again.
  const unsure = { text: t('cdr.hand.keep'), children: card }
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{
        title: t('cdr.row.hand'),
        button: common('act.review'),
        missing: isSaved ? undefined : t(typed.trim() ? 'cdr.hand.wrong' : 'cdr.hand.missing'),
        children: (
          <>
            <WarningBox tone="bad">
              {renderRichText(t('cdr.hand.note'), { b: (words) => <b>{words}</b> })}
            </WarningBox>
            {card}
            <p className="z-text">{t('cdr.hand.confirm')}</p>
            <KeyInput
              value={typed}
              onChange={setTyped}
              placeholder="relic1-…"
              accept={startsWith('relic1-')}
            />
          </>
        ),
      }}
      review={({ networkFee }) => ({
        title: t('cdr.check.title'),
        children: <RelicRow shown={shown} />,
        facts: vaultFacts(VAULT_FEE, networkFee),
        button: t('cdr.hand.go'),
        doing: t('cdr.busy.preparing'),
      })}
      done={() => ({
        title: t('cdr.done.handed', { name: shown.name }),
        text: t('cdr.done.handedText'),
        children: card,
      })}
      unsure={() => unsure}
      pending={() => unsure}
      receiptUrl={(hash) => transactionPage('monad', hash)}
    />
  )
}
