import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'

import { publishMailBundle } from '#chains/mail/mailWrites.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { orThrow } from '#lib/outcome.ts'
import type { Fault } from '#world/faults.ts'
import { createWorld, type World } from '#world/world.ts'

import type { Payee } from './recipientRules.ts'
import { usePayee } from './usePayee.ts'

const USDC = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'
const USDC_ON_MONAD = '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'
const SAM = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV'
const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

let world: World
let mailbox: string
beforeAll(async () => {
  world = await createWorld({ with: ['mail'] })
  vi.stubGlobal('fetch', world.fetch)
  const keyring = await fakeKeyring()
  const sender = { keyring, accountId: 'hd:w1:0', rotation: 0 }
  const { mailAddress, bundle, selfSig } = await keyring.mailBundle(sender.accountId, 0)
  await world.fund('monad', mailAddress, '10')
  orThrow(await publishMailBundle(sender, bundle, selfSig))
  await world.fund('solana', SAM, '1')
  await world.fund('solana', SAM, '5', 'USDC')
  await world.fund('near', 'mira.near', '1')
  mailbox = mailAddress
})
afterAll(() => world.close())

/** What the button of a review rests for, or that it is free, once it no longer waits. */
async function reviewOf(payee: Payee): Promise<string> {
  const client = new QueryClient()
  const { result } = renderHook(
    () =>
      usePayee()
        .party(payee)
        .notes.find(({ missing }) => missing)?.missing ?? 'free',
    { wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider> },
  )
  await vi.waitUntil(() => result.current !== 'Checking…', { timeout: 30_000, interval: 5 })
  return result.current
}

test.each<[string, Fault | undefined]>([
  ['answers at once', undefined],
  ['takes two seconds', { delayMs: 2000, times: Infinity }],
  ['loses an answer', { drop: true }],
  ['is busy', { status: 503, times: 6 }],
])('nobody is paid who can’t take the money, and everybody else, by a network that %s', async (_, fault) => {
  const ends = ['solana', 'near', 'monad'].map((network) => fault && world.fault(network, fault))
  onTestFinished(() => ends.forEach((end) => end?.()))
  const refused = [
    { network: 'solana', to: associatedTokenAddress(SAM, USDC), coin: USDC },
    { network: 'near', to: 'mria.near' },
    { network: 'monad', to: mailbox, coin: USDC_ON_MONAD },
  ]
  const paid = [
    { network: 'solana', to: SAM, coin: USDC },
    { network: 'near', to: 'mira.near' },
    { network: 'monad', to: MIRA, coin: USDC_ON_MONAD },
  ]
  const [no, yes] = await Promise.all([refused, paid].map((payees) => Promise.all(payees.map(reviewOf))))
  expect(no).toEqual(refused.map(() => 'Enter another address.'))
  expect(yes).toEqual(paid.map(() => 'free'))
})
