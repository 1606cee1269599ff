/*
 * Carries out one of two moves on a relic that was found by its key. Nothing has to be typed, so
 * the form has only a title and a button. The button's text and the closing words follow the
 * chosen way, while the review and the vault fee are the same for both.
 */
import type { Hex } from 'viem'

import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { shortAddress } from '#lib/format/address.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { releaseRelic } from '#privacy/relics/moveRelic.ts'
import { claimRelic, type FoundRelic } from '#privacy/relics/relicKeys.ts'
import { VAULT_FEE } from '#privacy/relics/vault.ts'

import { RelicRow } from './RelicRow.tsx'
import type { ShownRelic } from './relicArt.ts'
import { useCdrT } from './texts.ts'
import { useRelicMove } from './useRelicMove.ts'
import { vaultFacts } from './vaultFacts.ts'

/** Takes what a relic key holds: into the person's own part of the vault, or out to their address. */
export function TakeSheet({
  owner,
  found,
  shown,
  into,
  onClose,
}: {
  owner: ConfidentialOwner
  found: FoundRelic
  shown: ShownRelic
  into: 'claim' | 'release'
  onClose: () => void
}) {
  const t = useCdrT()
  const own = owner.account.evmAddress as Hex
  const button = t(`cdr.key.${into}`)
  const flow = useRelicMove({
    owner,
    atOnce: true,
    // The secret came with the key lookup, so it is ready at once. The other sheets have to get it
    // from the account through relicInHand.
    inHand: () => Promise.resolve({ relicId: found.relic.relicId, secret: found.secret }),
    // A claim is given the whole found relic, a release only its id and secret. The release goes
    // to the account's own address, with no choice of another.
    move: (sender, inHand) =>
      into === 'claim' ? claimRelic(sender, found) : releaseRelic(sender, inHand, own),
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{ title: t('cdr.check.title'), button }}
      review={({ networkFee }) => ({
        title: t('cdr.check.title'),
        children: <RelicRow shown={shown} />,
        facts: vaultFacts(VAULT_FEE, networkFee),
        button,
        doing: t('cdr.busy.preparing'),
      })}
      done={() => ({
        title:
          into === 'claim' ? t('cdr.done.claimed') : t('cdr.done.releasedMe', { address: shortAddress(own) }),
      })}
      receiptUrl={(hash) => transactionPage('monad', hash)}
    />
  )
}
