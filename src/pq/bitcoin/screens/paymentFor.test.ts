import { expect, test } from 'vitest'

import type { PqbtcKeyView, PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'

import { type EarlierPayment, paymentFor } from './paymentFor.ts'

test.each<[Partial<PqbtcKeyView>, EarlierPayment | undefined]>([
  [{ state: 'planned' }, { is: 'planned' }],
  // Its plan was dropped a moment ago.
  [{ state: 'funded' }, undefined],
  [{ state: 'planned', payment: { to: 'bc1qother', sats: '1' } }, undefined],
  [{ state: 'sending', spendTxid: 'ff' }, { is: 'signed' }],
  [
    { state: 'sending', spendTxid: 'ab' },
    { is: 'seen', txid: 'ab' },
  ],
  [
    { state: 'spent', spendTxid: 'ab' },
    { is: 'seen', txid: 'ab' },
  ],
])('a key with %o has paid a request: %o', (key, paid) => {
  const view = {
    keys: [{ payment: { to: 'bc1qdeposit', sats: '1' }, ...key }],
    history: [{ txid: 'ab' }],
  } as unknown as PqbtcVaultView
  expect(paymentFor({ to: ' bc1qdeposit ' }, view)).toEqual(paid)
})
