import { ed25519 } from '@noble/curves/ed25519.js'
import { describe, expect, onTestFinished, test, vi } from 'vitest'

import { REMEMBERED_MS } from '#chains/agreed.ts'
import { readPayments } from '#chains/payments.ts'
import { untilSent } from '#chains/serviceFee.ts'
import { keepStoreInMemory } from '#chains/testing/keepStoreInMemory.ts'
import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { chainById } from '#core/chains/chains.ts'
import { compileSolanaMessage } from '#core/chains/solana/compileSolanaMessage.ts'
import { systemTransferIx } from '#core/chains/solana/transferInstructions.ts'
import { FEE_RECIPIENT_SOLANA } from '#core/chains/fees.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import type { Outcome } from '#lib/outcome.ts'
import { type Fault, FAULTS } from '#world/faults.ts'
import { createWorld } from '#world/world.ts'

import { type SolanaAccountPayer, type SolanaOptions, sendSolana } from './sendSolana.ts'
import { takeSolanaFee } from './solanaFee.ts'
import { solanaRpc } from './solanaRpc.ts'
import { type SolanaTxDraft, buildSolTransfer, buildSplTransfer } from './solanaTransfer.ts'

const USDC = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'
const ONE = 1_000_000_000n

const { world, origin } = await listeningWorld()

const someone = () => bytesToBase58(ed25519.keygen().publicKey)

/** Somebody with five SOL and ten USDC who pays one SOL to somebody else. */
async function payer() {
  const { secretKey, publicKey } = ed25519.keygen()
  const account = { id: 'hd:0', solanaAddress: bytesToBase58(publicKey) }
  await world.fund('solana', account.solanaAddress, '5')
  await world.fund('solana', account.solanaAddress, '10', 'USDC')
  const known = chainById('solana')
  if (!known) throw new Error('no Solana')
  const chain = { ...known, rpcs: [`${origin}/x/solana-1`] }
  const signed: Uint8Array[] = []
  const keyring: SolanaAccountPayer['keyring'] = {
    signSolanaMessage: async (_, message) => {
      signed.push(message)
      return ed25519.sign(message, secretKey)
    },
  }
  const from = account.solanaAddress
  const to = someone()
  const pay = (more: Partial<SolanaOptions> & { build?: () => Promise<SolanaTxDraft> } = {}) =>
    sendSolana({ chain, account, keyring, build: () => buildSolTransfer(chain, from, to, ONE), ...more })
  const lamports = async (owner = to) => {
    const { value } = (await solanaRpc(chain.rpcs, 'getBalance', [owner])) as { value: number }
    return BigInt(value)
  }
  const dollars = async (owner = to) => {
    const params = [owner, { mint: USDC }, { encoding: 'jsonParsed' }]
    const found = await solanaRpc(chain.rpcs, 'getTokenAccountsByOwner', params)
    return /"amount":"(\d+)"/.exec(JSON.stringify(found))?.[1]
  }
  return { chain, account, keyring, from, to, pay, lamports, dollars, signed }
}

/** On this device only. */
function passTwoMinutes(more = 0) {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 120_000 + more, shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
}

const stillUnsure = (outcome: Outcome) => (outcome.is === 'unsure' ? outcome : expect.unreachable(outcome.is))

describe('a payment on Solana', () => {
  test.each<[string, Fault]>([
    ['that a node accepted before the connection broke', FAULTS.sentThenDropped],
    ['that a node which is behind refuses at first', FAULTS.blockhashNotFound],
    ['that no node took at first', { on: 'sendTransaction', status: 503 }],
  ])('%s arrives once', async (_, fault) => {
    const { pay, lamports, signed } = await payer()
    world.fault('solana', fault)
    expect((await pay()).is).toBe('done')
    expect(await lamports()).toBe(ONE)
    expect(signed.length).toBe(1)
  })

  test('that one node of three calls failed has arrived', async () => {
    const { chain, pay, lamports } = await payer()
    const value = [{ err: { InstructionError: [0, 'Custom'] }, confirmationStatus: 'finalized' }]
    const result = { context: { slot: 1 }, value }
    onTestFinished(world.fault('solana-1', { on: 'getSignatureStatuses', result, times: Infinity }))
    const rpcs = [1, 2, 3].map((at) => `${origin}/x/solana-${at}`)
    expect((await pay({ chain: { ...chain, rpcs } })).is).toBe('done')
    expect(await lamports()).toBe(ONE)
  })

  test('that one node of three never hears of isn’t called expired', async () => {
    const { chain, pay, lamports } = await payer()
    const result = { context: { slot: 10 ** 12 }, value: [null] }
    onTestFinished(world.fault('solana-1', { on: 'getSignatureStatuses', result, times: Infinity }))
    const invalid = { context: { slot: 10 ** 12 }, value: false }
    const epoch = { blockHeight: 10 ** 12, absoluteSlot: 10 ** 12 }
    const rpcs = [1, 2, 3].map((at) => `${origin}/x/solana-${at}`)
    const onProgress: SolanaOptions['onProgress'] = ({ step }) => {
      if (step !== 'waiting') return
      onTestFinished(world.fault('solana-1', { on: 'isBlockhashValid', result: invalid, times: Infinity }))
      onTestFinished(world.fault('solana-1', { on: 'getEpochInfo', result: epoch, times: Infinity }))
      passTwoMinutes()
    }
    expect((await pay({ chain: { ...chain, rpcs }, onProgress })).is).toBe('done')
    expect(await lamports()).toBe(ONE)
  })

  test('arrives although the first node stopped hours ago, where the money hadn’t come yet', async () => {
    const { chain, from, to, pay, lamports } = await payer()
    const stopped = await createWorld()
    onTestFinished(stopped.close)
    await stopped.advance(-3 * 3_600_000)
    await stopped.mining('solana', false)
    const rpcs = [`${(await stopped.listen()).origin}/x/solana-1`, ...chain.rpcs]
    const build = () => buildSolTransfer({ ...chain, rpcs }, from, to, ONE)
    expect((await pay({ chain: { ...chain, rpcs }, build })).is).toBe('done')
    expect(await lamports()).toBe(ONE)
  })

  test('that is always refused is unsent as soon as no block can take it, and not before', async () => {
    const { pay, lamports } = await payer()
    onTestFinished(world.fault('solana', { ...FAULTS.blockhashNotFound, times: Infinity }))
    const { checkStatus } = stillUnsure(await pay({ timeoutMs: 1 }))
    await world.advance(120_000)
    expect(await checkStatus()).toBeUndefined()
    passTwoMinutes()
    expect(await checkStatus()).toMatchObject({ is: 'unsent', error: { fate: 'unsent', code: 'expired' } })
    expect(await lamports()).toBe(0n)
  })

  test('that a node gives an expiry height of 0 is not called unsent while its blockhash is valid', async () => {
    const { chain, from, to, pay, lamports } = await payer()
    const build = async () => ({ ...(await buildSolTransfer(chain, from, to, ONE)), lastValidBlockHeight: 0 })
    const slot = Number(await solanaRpc(chain.rpcs, 'getSlot', []))
    const unseen = { context: { slot }, value: [null] }
    const epoch = { blockHeight: 1, absoluteSlot: slot }
    onTestFinished(world.fault('solana', { on: 'getEpochInfo', result: epoch, times: Infinity }))
    const stillValid = { context: { slot }, value: true }
    onTestFinished(world.fault('solana', { on: 'isBlockhashValid', result: stillValid, times: Infinity }))
    const end = world.fault('solana', { on: 'getSignatureStatuses', result: unseen, times: Infinity })
    const { checkStatus } = stillUnsure(await pay({ build, timeoutMs: 1 }))
    await expect.poll(lamports).toBe(ONE)
    expect(await checkStatus()).toBeUndefined()
    passTwoMinutes()
    expect(await checkStatus()).toBeUndefined()
    end()
    expect(await checkStatus()).toMatchObject({ is: 'done' })
  })

  test('that landed isn’t called unsent by nodes that have dropped its block when the page wakes up', async () => {
    const { pay, lamports } = await payer()
    const [unseen, invalid] = [[null], false].map((value) => ({ context: { slot: 10 ** 12 }, value }))
    const epoch = { blockHeight: 10 ** 12, absoluteSlot: 10 ** 12 }
    const forgetting = Object.entries({
      getSignatureStatuses: unseen,
      isBlockhashValid: invalid,
      getEpochInfo: epoch,
    })
    for (const [on, result] of forgetting)
      onTestFinished(world.fault('solana', { on, result, times: Infinity }))
    const { checkStatus } = stillUnsure(await pay({ timeoutMs: 1 }))
    await expect.poll(lamports).toBe(ONE)
    passTwoMinutes(REMEMBERED_MS)
    expect(await checkStatus()).toBeUndefined()
  })

  test('that somebody else built is checked, signed by all its signers, and refused once it is stale', async () => {
    const { chain, account, keyring, from, to, lamports, signed } = await payer()
    const other = ed25519.keygen()
    const second = bytesToBase58(other.publicKey)
    await world.fund('solana', second, '3')
    const { blockhash } = await buildSolTransfer(chain, from, to, ONE)
    const message = compileSolanaMessage(from, blockhash, [systemTransferIx(second, to, ONE)])
    const cosigned = (own: Uint8Array) => [own, ed25519.sign(message, other.secretKey)]
    const send = (check: () => Promise<unknown>) =>
      sendSolana({ chain, account, keyring, message, cosigned, check })

    expect(await send(() => Promise.reject(new Error('drains')))).toMatchObject({
      error: { message: 'drains' },
    })
    expect(signed).toEqual([])
    expect((await send(async () => undefined)).is).toBe('done')
    expect(await lamports()).toBe(ONE)
    await world.advance(120_000)
    expect(await send(async () => undefined)).toMatchObject({
      is: 'unsent',
      error: { message: 'Blockhash not found' },
    })
    expect(signed).toHaveLength(1)
  })

  test('of more than there is is not even signed', async () => {
    const { chain, from, to, pay, signed } = await payer()
    const outcome = await pay({ build: () => buildSolTransfer(chain, from, to, 6n * ONE) })
    expect(outcome).toMatchObject({
      is: 'unsent',
      error: { message: expect.stringContaining('insufficient') },
    })
    expect(signed).toEqual([])
  })

  test('that another one makes impossible before its block is refused', async () => {
    const { chain, from, pay, lamports } = await payer()
    const most = () => buildSolTransfer(chain, from, someone(), 4n * ONE)
    const sent = () =>
      world.requests.filter(({ calls, ended }) => ended && calls.includes('sendTransaction')).length
    const before = sent()
    await world.mining('solana', false)
    const both = [pay({ build: most }), pay({ build: most })]
    await expect.poll(sent).toBe(before + 2)
    await world.mining('solana', true)
    await world.mine('solana')
    expect((await Promise.all(both)).map(({ is }) => is).toSorted()).toEqual(['done', 'reverted'])
    expect(await lamports(from)).toBe(ONE - 10_000n)
  })

  test('that equals another one of the same moment arrives beside it', async () => {
    const { pay, lamports } = await payer()
    const outcomes = await Promise.all([pay(), pay()])
    expect(outcomes.map(({ is }) => is)).toEqual(['done', 'done'])
    expect(await lamports()).toBe(2n * ONE)
  })

  test('of a token makes a place for it first', async () => {
    const { chain, from, to, pay, dollars } = await payer()
    const build = () => buildSplTransfer({ chain, from, to, mint: USDC, amountRaw: 2_500_000n, decimals: 6 })
    expect((await build()).opensAccount).toBe(true)
    expect((await pay({ build })).is).toBe('done')
    expect(await dollars()).toBe('2500000')
    expect((await build()).opensAccount).toBe(false)
  })
})

test('the service fee goes to the wallet that has a place for it', async () => {
  keepStoreInMemory()
  const { chain, from, account, keyring, lamports, dollars, signed } = await payer()
  const take = (token: string, basisRaw: bigint) =>
    takeSolanaFee({ chain, account, keyring, token, basisRaw })
  expect(await take('native', ONE)).toEqual({ ok: true })
  expect(await take(USDC, 1_000_000n)).toEqual({ ok: true })
  expect(await lamports(FEE_RECIPIENT_SOLANA)).toBe(4_000_000n)
  expect(await dollars(FEE_RECIPIENT_SOLANA)).toBe('4000')
  expect(await take('native', 249n)).toEqual({ ok: true })
  expect(await take(someone(), ONE)).toMatchObject({ ok: false })
  expect(signed.length).toBe(2)
  const kept = { payer: from, use: 'lastStep', end: { is: 'done' } }
  expect(await readPayments()).toMatchObject([kept, kept])
})

test('nobody waits for the block of a service fee', async () => {
  const { chain, account, keyring, lamports } = await payer()
  const before = await lamports(FEE_RECIPIENT_SOLANA)
  const fee = { chain, account, keyring, token: 'native', basisRaw: ONE }
  await world.mining('solana', false)
  await untilSent((onSent) => takeSolanaFee({ ...fee, onSent }))
  const waiting = await lamports(FEE_RECIPIENT_SOLANA)
  await world.mining('solana', true)
  await world.mine('solana')
  expect(waiting).toBe(before)
  await expect.poll(() => lamports(FEE_RECIPIENT_SOLANA)).toBe(before + 4_000_000n)
})
