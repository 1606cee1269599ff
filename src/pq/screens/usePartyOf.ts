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
  const { look, nameOf, party } = usePayee(account)
  const main = chain.kind === 'evm' ? account.evmAddress : account.solanaAddress
  const isMain = (to: string) => normalizeRecipient(to) === normalizeRecipient(main)
  const nameAt = (to: string) => (isMain(to) ? t('send.own') : nameOf({ network: chain.id, to }))
  const payeeAt = (to: string) => ({ network: chain.id, to, isGiven: isMain(to) })
  return {
    look: (to: string) => look(payeeAt(to)),
    party: (to: string, coin?: string, fee?: PaidFee, notes?: readonly PartyNote[]) =>
      party({ ...payeeAt(to), coin, fee, name: nameAt(to) }, notes),
    shortName: (to: string) => nameAt(to) ?? shortAddress(to),
  }
}
