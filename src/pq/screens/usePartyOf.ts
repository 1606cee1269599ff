import type { PartyNote } from '#app/ui/flow/PartyNotes.tsx'
import type { PaidFee } from '#core/chains/isFeeDear.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import { shortAddress } from '#lib/format/address.ts'
import { usePqT } from '#pq/texts.ts'
import { usePayee } from '#send/rules/usePayee.ts'

import type { PqHolder } from './PqTokenField.tsx'

/** Who an address is, for a review and for what is said afterwards. */
export function usePartyOf({ account, chain }: Pick<PqHolder, 'account' | 'chain'>) {
  const t = usePqT()
  const { nameOf, party } = usePayee(account)
  const main = chain.kind === 'evm' ? account.evmAddress : account.solanaAddress
  const isMain = (to: string) => normalizeRecipient(to) === normalizeRecipient(main)
  const nameAt = (to: string) => (isMain(to) ? t('send.own') : nameOf({ network: chain.id, to }))
  return {
    party: (to: string, coin?: string, fee?: PaidFee, notes?: readonly PartyNote[]) =>
      party({ network: chain.id, to, coin, fee, name: nameAt(to), isGiven: isMain(to) }, notes),
    shortName: (to: string) => nameAt(to) ?? shortAddress(to),
  }
}
