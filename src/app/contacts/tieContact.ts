import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'

import type { Tie } from './contact.ts'
import { useAddressBookStore } from './useAddressBookStore.ts'

/**
 * Says that somebody who goes by a name is this contact. No money goes elsewhere for it. It isn't in the store, which has to
 * load before anything is there: what reads addresses is large.
 */
export const tieContact = (id: string, { address, name }: Tie): void =>
  useAddressBookStore.getState().tie(id, { address: normalizeRecipient(address), name })
