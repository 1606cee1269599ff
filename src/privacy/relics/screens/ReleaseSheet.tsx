/*
 * Asks for an address, starting with the account's own, and releases one relic to it. What the
 * review shows depends on that address: the account's own appears as a short fact, while any other
 * is described as a party to the transaction. The flow gets the relic's secret, the destination
 * and the move as callbacks, which use the address as it is when they run.
 */
import { useState } from 'react'
import { getAddress, isAddress } from 'viem'

import { useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { shortAddress } from '#lib/format/address.ts'
import { releaseRelic } from '#privacy/relics/moveRelic.ts'
import { VAULT_FEE } from '#privacy/relics/vault.ts'
import { usePayee } from '#send/rules/usePayee.ts'

import { RelicRow } from './RelicRow.tsx'
import { useCdrT } from './texts.ts'
import { type RelicSheetProps, relicInHand, useRelicMove } from './useRelicMove.ts'
import { vaultFacts } from './vaultFacts.ts'

/** Takes an NFT out of the vault, to an address that everybody can see. */
export function ReleaseSheet({ owner, relic, shown, onClose }: RelicSheetProps) {
  const t = useCdrT()
  const { party } = usePayee(owner.account)
  const common = useCommonT()
  const [address, setAddress] = useState(owner.account.evmAddress)
  // An address all in lower case passes. One with capitals must have the right checksum, so a
  // mistyped letter in it is likely to be noticed.
  const isGood = isAddress(address)
  // Letter case is ignored because it only carries the checksum: the account's own address pasted
  // in lower case is still its own.
  const isOwn = address.toLowerCase() === owner.account.evmAddress.toLowerCase()
  const flow = useRelicMove({
    owner,
    inHand: () => relicInHand(owner, relic),
    // getAddress throws on text that isn't an address. Inside a function it doesn't run while the
    // person is typing; in the body a half-typed address would break the render.
    destination: () => ({ releaseTo: getAddress(address) }),
    move: (sender, inHand) => releaseRelic(sender, inHand, getAddress(address)),
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{
        title: t('cdr.row.release'),
        text: t('cdr.release.note', { cost: t('cdr.cost') }),
        button: common('act.review'),
        missing: isGood ? undefined : t('cdr.release.bad'),
        children: (
          <TextField
            label={t('cdr.release.to')}
            code
            value={address}
            onChange={(text) => setAddress(text.trim())}
          />
        ),
      }}
      review={({ networkFee }) => ({
        title: t('cdr.check.title'),
        ...(!isOwn && { party: party({ network: 'monad', to: address, coin: relic.collection }) }),
        children: <RelicRow shown={shown} />,
        facts: {
          [t('cdr.release.own')]: isOwn && shortAddress(address),
          ...vaultFacts(VAULT_FEE, networkFee),
        },
        button: t('cdr.row.release'),
        doing: t('cdr.busy.preparing'),
      })}
      done={() => ({ title: t('cdr.done.released', { name: shown.name, address: shortAddress(address) }) })}
      receiptUrl={(hash) => transactionPage('monad', hash)}
    />
  )
}
