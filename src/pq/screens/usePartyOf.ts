import { findContact, useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { useCommonT } from '#app/i18n/common.ts'
import type { PartyProps } from '#app/ui/Party.tsx'
import { shortAddress } from '#lib/format/address.ts'
import { usePqT } from '#pq/texts.ts'
import { useSendT } from '#send/texts.ts'

import type { PqHolder } from './PqTokenField.tsx'

/** Who an address is, for a review and for what is said afterwards. */
export function usePartyOf({ account, chain: { kind } }: Pick<PqHolder, 'account' | 'chain'>) {
  const t = usePqT()
  const common = useCommonT()
  const sendT = useSendT()
  const contacts = useAddressBookStore((book) => book.contacts)
  const own = kind === 'evm' ? account.evmAddress : account.solanaAddress
  const nameOf = (address: string) =>
    address.toLowerCase() === own.toLowerCase() ? t('send.own') : findContact(contacts, address, kind)?.label
  return {
    party: (address: string): PartyProps => {
      const name = nameOf(address)
      return {
        label: common('common.to'),
        name: name ?? sendT('review.noName'),
        address,
        stranger: name === undefined,
      }
    },
    shortName: (address: string) => nameOf(address) ?? shortAddress(address),
  }
}
