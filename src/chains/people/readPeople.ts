import { type Known, peopleOf, type Person, savedPeople } from '#app/contacts/people.ts'
import { useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { type AccountRecords, createAccountStores } from '#app/storage/accountStores.ts'
import type { AccountSealer } from '#app/storage/sealedAccountStore.ts'
import type { MailContact } from '#chains/mail/mailContact.ts'
import { paymentsToShow, type Payment, payeeOf } from '#chains/payments.ts'
import { mailContactLabel } from '#core/mail/mailLists.ts'
import { outsideWords } from '#lib/format/speaksAsUs.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { type PaidName, paidNames } from './paidNames.ts'

interface FriendRecords extends AccountRecords {
  contact: MailContact
}

/** For a question that is asked once. A screen has them from `usePeople`. */
export const readPeople = async (
  sealer: AccountSealer,
  accounts: readonly string[],
): Promise<readonly Person[]> =>
  peopleOf([...savedPeople(useAddressBookStore.getState().contacts), ...(await readMet(sealer, accounts))])

/** Those who get messages, and those who were paid under a name. What can't be read is left out. */
export async function readMet(sealer: AccountSealer, accounts: readonly string[]): Promise<readonly Known[]> {
  const stores = createAccountStores<FriendRecords>(sealer)
  // It is also asked before a payment, which a store that hangs must not hold up.
  const payments = await withTimeout(paymentsToShow(), 3000, [])
  const arrived = new Set(payments.filter(hasArrived).map(payeeOf))
  const lists = accounts.flatMap((id): Promise<readonly Known[]>[] => [
    stores
      .loadMailContacts(id)
      .then((friends) => friends.filter(({ blockedAt }) => !blockedAt).map(friendAsKnown)),
    paidNames(sealer, id)
      .read()
      .then((paid) => paid.filter(({ name }) => name).map((one) => paidAsKnown(one, arrived))),
  ])
  const met = await Promise.all(lists.map((list) => list.catch(() => [])))
  return [...met.flat(), ...payments.filter(isToNamedAccount).map(namedAsKnown)]
}

const hasArrived = ({ end }: Payment) => end?.is === 'done'

function paidAsKnown({ payee, address, name, at }: PaidName, arrived: ReadonlySet<string>): Known {
  const isOpen = address.toLowerCase() === payee
  return {
    addresses: [payee, address],
    names: [outsideWords(name)].filter(Boolean),
    ...(!isOpen && { mail: payee }),
    ...(arrived.has(address) ? { how: 'paid', since: at } : { how: 'tried' }),
  }
}

/** On NEAR the name is the address. */
const isToNamedAccount = ({ network, to, use }: Payment) => network === 'near' && !use && to.endsWith('.near')
const namedAsKnown = ({ to, at, end }: Payment): Known => ({
  addresses: [to],
  names: [to],
  ...(end?.is === 'done' ? { how: 'paid', since: at } : { how: 'tried' }),
})

function friendAsKnown(friend: MailContact): Known {
  const { key, displayName, source, verifiedInPerson, addedAt } = friend
  return {
    addresses: [key],
    mail: key,
    names: [...new Set([mailContactLabel(friend), displayName])],
    since: addedAt,
    // The address alone is what a message brings along.
    how: verifiedInPerson ? 'verified' : source === 'address' ? 'heard' : 'written',
  }
}
