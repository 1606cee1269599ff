import { useWalletStore } from '#app/session/useWalletStore.ts'
import { type AccountRecords, createAccountStores } from '#app/storage/accountStores.ts'
import { type AccountSealer, sealedAccountStore } from '#app/storage/sealedAccountStore.ts'
import { mailContactLabel } from '#core/mail/mailLists.ts'

import { type KnownPerson, savedPeople } from './people.ts'
import { useAddressBookStore } from './useAddressBookStore.ts'

/** What this needs of the messenger's contacts. */
interface Friend {
  readonly key: string
  readonly displayName: string
  readonly handle: string | null
  readonly id: number | null
  readonly source: 'qr' | 'address' | 'handle' | 'id'
  readonly verifiedInPerson: boolean
  readonly addedAt: number
  readonly blockedAt?: unknown
}

interface FriendRecords extends AccountRecords {
  contact: Friend
}

/** A private payment goes to an address of its own, which tells nobody whom it was for. */
export interface PaidByName {
  /** Who stays behind the name, in lower case. */
  readonly payee: string
  readonly address: string
  readonly name: string
  readonly at: number
}

export const paidByName = (sealer: AccountSealer, accountId: string) =>
  sealedAccountStore<readonly PaidByName[]>(sealer, accountId, 'stealth-paid', [])

/** For a question that is asked once. A screen that pays has them from `usePayee`. */
export const readPeople = async (
  sealer: AccountSealer,
  accounts?: readonly string[],
): Promise<readonly KnownPerson[]> => [
  ...savedPeople(useAddressBookStore.getState().contacts),
  ...(await readFriends(sealer, accounts)),
]

/** Those who get messages, and those who were paid under a name. What can't be read is left out. */
export async function readFriends(
  sealer: AccountSealer,
  accounts: readonly string[] = useWalletStore.getState().accounts.map(({ id }) => id),
): Promise<readonly KnownPerson[]> {
  const stores = createAccountStores<FriendRecords>(sealer)
  const lists = accounts.flatMap((id): Promise<readonly KnownPerson[]>[] => [
    stores
      .loadMailContacts(id)
      .then((friends) => friends.filter(({ blockedAt }) => !blockedAt).map(personOf)),
    paidByName(sealer, id)
      .read()
      .then((paid) => paid.filter(({ name }) => name).map(payeeOf)),
  ])
  return (await Promise.all(lists.map((list) => list.catch(() => [])))).flat()
}

const payeeOf = ({ payee, name, at }: PaidByName): KnownPerson => ({
  address: payee,
  names: [name],
  since: at,
  how: 'paid',
})

function personOf(friend: Friend): KnownPerson {
  const { key, displayName, handle, source, verifiedInPerson, addedAt } = friend
  const label = mailContactLabel({ handle, id: friend.id, mailAddress: key })
  return {
    address: key,
    names: [...new Set([label, displayName])],
    since: addedAt,
    // The address alone is what a message brings along.
    how: verifiedInPerson ? 'verified' : source === 'address' ? 'heard' : 'written',
  }
}
