/*
 * Asks for a receive code and passes one relic to the tag in it. The form only checks that
 * something was entered; the code is parsed later, when the flow asks for the destination. The
 * flow gets three callbacks: one reads the relic's secret, one names the destination, one makes
 * the move with that secret.
 */
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { parseReceiveCode } from '#core/privacy/relics/relicCodes.ts'
import { KeyInput } from '#privacy/offlineKeys/KeyInput.tsx'
import { passRelic } from '#privacy/relics/moveRelic.ts'
import { VAULT_FEE } from '#privacy/relics/vault.ts'

import { RelicRow } from './RelicRow.tsx'
import { startsWith } from './startsWith.ts'
import { useCdrT } from './texts.ts'
import { type RelicSheetProps, relicInHand, useRelicMove } from './useRelicMove.ts'
import { vaultFacts } from './vaultFacts.ts'

/** Gives an NFT in the vault to whoever made the receive code. */
export function PassSheet({ owner, relic, shown, onClose }: RelicSheetProps) {
  const t = useCdrT()
  const common = useCommonT()
  const [code, setCode] = useState('')
  const flow = useRelicMove({
    owner,
    inHand: () => relicInHand(owner, relic),
    // Kept in a function because this body runs at every keystroke, when the code is often
    // incomplete. Parsing here directly would be done on each such piece of text.
    destination: () => ({ passTo: parseReceiveCode(code) }),
    // passRelic takes the code as it was typed, not the parsed destination from above.
    move: (sender, inHand) => passRelic(sender, inHand, code),
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{
        title: t('cdr.row.pass'),
        text: t('cdr.pass.note', { cost: t('cdr.cost') }),
        button: common('act.review'),
        missing: code.trim() ? undefined : t('cdr.pass.missing'),
        children: (
          <KeyInput
            value={code}
            onChange={setCode}
            placeholder="relicto1-…"
            accept={startsWith('relicto1-')}
          />
        ),
      }}
      review={({ networkFee }) => ({
        title: t('cdr.check.title'),
        children: <RelicRow shown={shown} />,
        facts: vaultFacts(VAULT_FEE, networkFee),
        button: t('cdr.pass.go'),
        doing: t('cdr.busy.preparing'),
      })}
      done={() => ({ title: t('cdr.done.passed', { name: shown.name }) })}
      receiptUrl={(hash) => transactionPage('monad', hash)}
    />
  )
}
