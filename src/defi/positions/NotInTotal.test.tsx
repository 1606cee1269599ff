/*
 * Renders NotInTotal while every fetch fails and checks the exact text it leaves on the page. What
 * the component may know comes from two places that each case fills: a payment saved in the fake
 * IndexedDB, and an aged answer put into the query cache. The cases differ in how the age of the
 * order compares with that of the last answer.
 */
import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { PanelsContext } from '#app/navigation/usePanels.ts'
import { addPayment, type Payment } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { escrowOrdersKey } from '#send/ramps/cashOut/escrowOrders.ts'

import { NotInTotal } from './NotInTotal.tsx'

const HOUR_MS = 3_600_000
const UNREADABLE = 'Peer couldn’t be read. What you have there may be missing here.'
const WAITING = 'Dollars that wait for a buyer aren’t in the total. See the order'

beforeEach(() => void vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline'))))
afterEach(cleanup)

interface Case {
  /**
   * Left out, no payment is saved at all.
   */
  soldHoursAgo?: number
  /** When Peer last answered. */
  readHoursAgo?: number
  /**
   * The last answer already lists the order, as closed.
   */
  isOver?: boolean
}

// An order 1 hour old is newer than an answer 2 hours old that doesn't list it, so it still waits.
// One 5 hours old should have been in that answer, so its absence means it is over.
test.each([
  ['who never sold is told nothing', {}, ''],
  ['who sold hears that something may be missing', { soldHoursAgo: 90 * 24 }, UNREADABLE],
  ['an order that was posted since the last answer counts', { soldHoursAgo: 1, readHoursAgo: 2 }, WAITING],
  ['of an older one the last answer counts', { soldHoursAgo: 5, readHoursAgo: 2 }, ''],
  ['also where it was over at once', { soldHoursAgo: 2, readHoursAgo: 2, isOver: true }, ''],
])('while Peer is silent, %s', async (what, { soldHoursAgo, readHoursAgo, isOver }: Case, says) => {
  // Derived from the title's length: 44 characters give thirty-eight sevens and then 44. Titles of
  // different lengths thus don't share saved payments.
  const owner = `0x${String(what.length).padStart(40, '7')}`
  const account = { id: owner, evmAddress: owner, solanaAddress: '', nearAddress: '' } as WalletAccount
  const agoMs = (hours: number) => Date.now() - hours * HOUR_MS
  if (soldHoursAgo !== undefined) {
    const at = agoMs(soldHoursAgo)
    const order = { id: `base:${owner}`, hash: owner, at, end: { is: 'done', at }, use: 'cashOut' }
    const coin = { address: '0x01', symbol: 'USDC' }
    await addPayment({
      ...order,
      accountId: owner,
      payer: owner,
      network: 'base',
      to: '0x7',
      coin,
    } as Payment)
  }
  const queries = new QueryClient()
  // This and the next entry answer for the unstaking and the deposits, so neither adds text to
  // what is compared.
  queries.setQueryData(['stake-exits', 'queue', owner], [])
  queries.setQueryData(['deposits', owner, false], 'none')
  // The hash equals that of the saved payment, which ties the closed order to it.
  const known = isOver ? [{ isOpen: false, sold: 1n, returned: 0n, hashes: [owner] }] : []
  // An answer 2 hours old is past its stale time, so mounting asks again and fails, while the old
  // data stays in the cache.
  if (readHoursAgo) queries.setQueryData(escrowOrdersKey(owner), known, { updatedAt: agoMs(readHoursAgo) })
  const { container } = render(
    <QueryClientProvider client={queries}>
      <PanelsContext value={{ open: () => undefined, has: (id) => id === 'cashout', close: () => undefined }}>
        <NotInTotal account={account} />
      </PanelsContext>
    </QueryClientProvider>,
  )
  // The failure has to come first: before it the page may be empty anyway, and a case that expects
  // no text would pass too early.
  await vi.waitFor(() => expect(queries.getQueryState(escrowOrdersKey(owner))?.status).toBe('error'))
  await vi.waitFor(() => expect(container.textContent).toBe(says))
})
