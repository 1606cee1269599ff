import 'fake-indexeddb/auto'

import { afterAll, beforeAll, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { publishMailBundle } from '#chains/mail/mailWrites.ts'
import { solNameAccount } from '#chains/names/resolveSolName.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { orThrow } from '#lib/outcome.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld, type World } from '#world/world.ts'

import { type Question, questionsOn, type SeenAddress } from './lookAtAddress.ts'

const USDC = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'
const SAM = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV'
const address = (digit: string) => `0x${digit.repeat(40)}`
/** Pays often, a shared wallet on Base, an account that borrows code, nobody yet. */
const [BUSY, CLUB, SMART, FRESH] = ['a', 'b', 'c', 'd'].map(address) as [string, string, string, string]

const look = (network: string, to: string, others = ['ethereum', 'base']) =>
  hear(questionsOn(to, network, others))

/** Asks in turn, with what the answers raise. */
async function hear([question, ...others]: readonly Question[]): Promise<Partial<SeenAddress>> {
  if (!question) return {}
  const said = await question.ask()
  return { ...said, ...(await hear([...(question.raises?.(said) ?? []), ...others])) }
}

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['mail'] })
  vi.stubGlobal('fetch', world.fetch)
  const [monad, base] = await Promise.all([world.evm('monad'), world.evm('base')])
  await monad.ask('anvil_setNonce', [BUSY, '0x9'])
  await base.ask('anvil_setCode', [CLUB, '0x6001'])
  await monad.ask('anvil_setCode', [SMART, `0xef0100${'12'.repeat(20)}`])
  await world.name('sam.sol', SAM)
  await world.fund('solana', SAM, '1')
  await world.fund('solana', SAM, '5', 'USDC')
  await world.fund('near', 'mira.near', '1')
})
afterAll(() => {
  vi.unstubAllGlobals()
  world.close()
})

test.each<[string, string, string, Partial<SeenAddress>]>([
  ['somebody who pays there', 'monad', BUSY, { isContract: 'no', isUnused: 'no' }],
  ['a shared wallet', 'base', CLUB, { isContract: 'yes', isUnused: 'no' }],
  ['the same on another network', 'monad', CLUB, { isUnused: 'yes', contractOn: 'base' }],
  ['an account that borrows code', 'monad', SMART, { isContract: 'no' }],
  ['a person on Solana', 'solana', SAM, { isContract: 'no', isClosed: 'no' }],
  ['what a program owns', 'solana', solNameAccount('sam'), { isContract: 'yes', isClosed: 'no' }],
  [
    'the place of one coin in a wallet',
    'solana',
    associatedTokenAddress(SAM, USDC),
    { isClosed: 'yes', fault: expect.stringMatching(/place of one coin/) as string },
  ],
  ['a name on NEAR', 'near', 'mira.near', { isClosed: 'no' }],
  [
    'a name that nobody has',
    'near',
    'mria.near',
    { isClosed: 'yes', fault: 'That named account does not exist on NEAR.' },
  ],
])('%s', async (_, network, to, seen) => {
  expect(await look(network, to)).toMatchObject(seen)
})

test('somebody new is a contract nowhere, and gets no mail', async () => {
  expect(await look('monad', FRESH)).toEqual({ isContract: 'no', isUnused: 'yes', getsMail: 'no' })
})

test('a key for messages is known by its publication, on every network', async () => {
  const keyring = await fakeKeyring()
  const sender = { keyring, accountId: 'hd:w1:0', rotation: 0 }
  const { mailAddress, bundle, selfSig } = await keyring.mailBundle(sender.accountId, 0)
  await world.fund('monad', mailAddress, '10')
  orThrow(await publishMailBundle(sender, bundle, selfSig))
  expect(await look('base', mailAddress)).toMatchObject({ getsMail: 'yes' })
})

test('only the network that pays hears of somebody in privacy mode', async () => {
  useSettingsStore.setState({ privacyMode: true })
  expect(await look('monad', CLUB)).not.toHaveProperty('contractOn')
  expect(await look('base', FRESH)).not.toHaveProperty('getsMail')
  useSettingsStore.setState({ privacyMode: false })
})

test('nodes that can’t tell say neither yes nor no', async () => {
  for (const network of ['monad', 'base', 'near', 'solana'])
    world.fault(network, { ...FAULTS.busy, times: Infinity })
  for (const [network, to] of [
    ['base', CLUB],
    ['near', 'mria.near'],
    ['solana', SAM],
  ] as const)
    for (const { ask } of questionsOn(to, network, [])) await expect(ask()).rejects.toBeInstanceOf(Error)
})
