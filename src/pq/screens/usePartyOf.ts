import { findContact, useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { useCommonT } from '#app/i18n/common.ts'
import type { PartyProps } from '#app/ui/Party.tsx'
import { shortAddress } from '#lib/format/address.ts'
import { useSendT } from '#send/texts.ts'

import { usePqT } from './texts.ts'
import type { PqAccountView } from './usePqAccount.ts'

/** Who an address is, for a review and for what is said afterwards. */
export function usePartyOf({ account }: PqAccountView) {
  const t = usePqT()
  const common = useCommonT()
  const sendT = useSendT()
  const contacts = useAddressBookStore((book) => book.contacts)
  const nameOf = (address: string) =>
    address.toLowerCase() === account.evmAddress.toLowerCase()
      ? t('send.own')
      : findContact(contacts, address, 'evm')?.label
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
