import { findContact, useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { useFullAccountName } from '#app/session/useFullAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { PartyProps } from '#app/ui/Party.tsx'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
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
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const nameOfAccount = useFullAccountName()
  const nameOf = (address: string) => {
    const isAt = ({ evmAddress, solanaAddress }: WalletAccount) =>
      normalizeRecipient(kind === 'evm' ? evmAddress : solanaAddress) === normalizeRecipient(address)
    if (isAt(account)) return t('send.own')
    const other = accounts.find(isAt)
    return findContact(contacts, address, kind)?.label ?? (other && nameOfAccount(other))
  }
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
