import 'fake-indexeddb/auto'

import { ed25519 } from '@noble/curves/ed25519.js'
import { describe, expect, onTestFinished, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { activeChain } from '#chains/activeChain.ts'
import { splFunds } from '#chains/solana/solanaTransfer.ts'
import { compileSolanaMessage, type SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import { TOKEN_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { serializeSignedSolanaTx } from '#core/chains/solana/serializeSignedSolanaTx.ts'
import { systemTransferIx } from '#core/chains/solana/transferInstructions.ts'
import { compileVaultOp } from '#core/pq/vault/compileVaultOp.ts'
import { pqVaultBufferPda } from '#core/pq/vault/vaultAddresses.ts'
import { pqVaultExecIx } from '#core/pq/vault/vaultInstructions.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { pqWorld } from '#pq/testing/pqWorld.ts'
import { FAULTS } from '#world/faults.ts'

import { cleanupPqSolana } from './cleanupPqSolana.ts'
import {
  loadPqSolanaVault,
  PQ_SOL_RECORD_LAMPORTS,
  pqSolLamportsOf,
  swappableVaultLamports,
} from './loadPqSolanaVault.ts'
import { readVaultState } from './readVaultState.ts'
import { rotatePqSolana } from './rotatePqSolana.ts'
import { runForPayer, type VaultOutcome, type VaultRequest } from './runForPayer.ts'
import { planVaultPayment, sendFromPqSolana, type VaultPayment } from './sendFromPqSolana.ts'
import { simulateVaultTx } from './simulateVaultTx.ts'
import { quotePqSolanaSwap, swapPqSolana } from './swapPqSolana.ts'
import { findFreeBufferSlot, uploadToBuffer } from './uploadToBuffer.ts'

const USDC = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'
const SOL = 1_000_000_000n

const { owner, world } = pqWorld({ with: ['pqAccounts', 'routes'] })
const friend = () => bytesToBase58(ed25519.keygen().publicKey)

/** A vault with ten SOL and a friend to pay one. The main account has one for the fees. */
async function payer(at: 0 | 1 = 0, fees = '1') {
  const { account, keyring } = await owner(at, { holds: '0' })
  const me: VaultRequest = { account, keyring }
  const { info } = await loadPqSolanaVault(me)
  await world().fund('solana', account.solanaAddress, fees)
  await world().fund('solana', info.vault, '10')
  const to = friend()
  const pay = (more: Partial<VaultRequest & VaultPayment> = {}) =>
    sendFromPqSolana({ ...me, to, mint: 'native', amountRaw: SOL, ...more })
  return { me, info, pay, arrived: () => pqSolLamportsOf(to), view: () => loadPqSolanaVault(me) }
}

// First, while these accounts have nothing from other tests.
test('what the vault or its recipient lacks is said before the main account pays for anything', async () => {
  const { account, keyring } = await owner(0, { holds: '0' })
  const me: VaultRequest = { account, keyring }
  const { vault } = (await loadPqSolanaVault(me)).info
  await world().fund('solana', account.solanaAddress, '1')
  await world().fund('solana', vault, '5', 'USDC')
  const refused = async (payment: Pick<VaultPayment, 'mint' | 'amountRaw'>, why: string) => {
    const before = await loadPqSolanaVault(me)
    expect(await sendFromPqSolana({ ...me, to: friend(), ...payment })).toMatchObject({
      is: 'unsent',
      error: { message: expect.stringContaining(why) as string },
    })
    expect(await loadPqSolanaVault(me)).toEqual(before)
  }
  await refused({ mint: USDC, amountRaw: 1_000_000n }, 'Add 0.005 SOL')
  const terms = { fromMint: USDC, toMint: 'native', slippageBps: 100, fromDecimals: 6, toDecimals: 9 }
  const swap = quotePqSolanaSwap({ ...terms, vault, amountRaw: 4_000_000n })
  await expect(swap).rejects.toThrow('A swap needs 0.005 SOL')
  await world().fund('solana', vault, '1')
  await refused({ mint: 'native', amountRaw: 500_000n }, 'at least 0.00089088 SOL')
})

test.each(['0', '0.01'])('a main account with %s SOL is told what it needs', async (fees) => {
  const { pay, arrived } = await payer(1, fees)
  expect(await pay()).toMatchObject({
    is: 'unsent',
    error: { message: 'Your main account needs about 0.035 SOL on Solana. It gets most of it back.' },
  })
  expect(await arrived()).toBe(0n)
})

test('a main account with what it is told to have pays for more than one payment', async () => {
  const { me, pay, arrived, view } = await payer(1, '0')
  const missing = 35_000_000n - (await view()).payerLamports
  await world().fund('solana', me.account.solanaAddress, amountText(missing, 9))
  expect(await pay()).toMatchObject({ is: 'done' })
  expect(await pay()).toMatchObject({ is: 'done' })
  expect(await arrived()).toBe(2n * SOL)
})

test('the first payment sets the vault up, tokens go with their mint’s decimals, and a swap stays inside', async () => {
  const { me, info, pay, arrived, view } = await payer()
  const { payerLamports } = await view()
  expect(await pay()).toMatchObject({ is: 'done', transactions: 6 })
  // One signature each, and the record.
  expect(payerLamports - (await view()).payerLamports).toBe(6n * 5_000n + PQ_SOL_RECORD_LAMPORTS)
  expect(await pay()).toMatchObject({ is: 'done', transactions: 5 })
  expect(await arrived()).toBe(2n * SOL)

  const terms = { fromMint: 'native', toMint: USDC, slippageBps: 100, fromDecimals: 9, toDecimals: 6 }
  const swap = await quotePqSolanaSwap({ ...terms, vault: info.vault, amountRaw: SOL })
  const swapped = await swapPqSolana({ ...me, swap })
  const [usdc] = (await view()).tokens ?? []
  // It had five.
  const came = { holder: info.vault, token: usdc?.mint, by: (usdc?.raw ?? 0n) - 5_000_000n }
  expect(swapped).toMatchObject({ is: 'done', deal: { changes: [{}, came], breach: undefined } })
  expect(usdc).toMatchObject({ mint: USDC, decimals: 6 })
  expect(usdc?.raw).toBeGreaterThan((swap.quote.outAmountRaw * 99n) / 100n)
  const end = world().fault('solana', { ...FAULTS.busy, on: 'getTokenAccountsByOwner', times: 1000 })
  expect((await view().finally(end)).tokens).toBeUndefined()

  const to = friend()
  const payment = { to, mint: USDC, amountRaw: 1_500_000n }
  // The vault pays for their place for the coin, and the review says so.
  const opensPlace = async () => (await planVaultPayment(activeChain('solana'), info, payment)).opensPlace
  expect(await opensPlace()).toBe(true)
  expect(await sendFromPqSolana({ ...me, ...payment })).toMatchObject({ is: 'done' })
  expect(await opensPlace()).toBe(false)
  expect(await splFunds(activeChain('solana'), to, USDC)).toEqual({ all: 1_500_000n, payable: 1_500_000n })
  const theirCoins = associatedTokenAddress(to, USDC, TOKEN_PROGRAM_ID)
  expect(await pay({ to: theirCoins })).toMatchObject({
    is: 'unsent',
    error: { message: expect.stringContaining('place of one coin') as string },
  })
  expect(await swapPqSolana({ ...me, swap: { ...swap, quotedAtMs: Date.now() - 30_001 } })).toMatchObject({
    is: 'unsent',
    error: { message: 'The quote expired: get a new one' },
  })
  expect(await view()).toMatchObject({ state: { nonce: 4n, hotUses: 4 }, heldSlots: [] })
})

test.each([
  ['USDC', USDC],
  ['PYUSD, whose place costs more', '2b1kV6DkPAnxd5ixfnxCpjxmKwqjjaYmCZfHsFu24GXo'],
])('all the SOL that the form calls available can be swapped into %s', async (_, toMint) => {
  const { me, info, view } = await payer()
  const amountRaw = swappableVaultLamports((await view()).vaultLamports)
  const terms = { fromMint: 'native', toMint, slippageBps: 100, fromDecimals: 9, toDecimals: 6 }
  const swap = await quotePqSolanaSwap({ ...terms, vault: info.vault, amountRaw })
  expect(await swapPqSolana({ ...me, swap })).toMatchObject({ is: 'done' })
})

test.each([
  ['takes more than the amount', 9n * SOL],
  ['gives nothing for it', SOL],
])('a route that %s isn’t signed', async (_, taken) => {
  const { me, info, view } = await payer()
  const terms = { fromMint: 'native', toMint: USDC, slippageBps: 100, fromDecimals: 9, toDecimals: 6 }
  const quoted = await quotePqSolanaSwap({ ...terms, vault: info.vault, amountRaw: SOL })
  const message = compileSolanaMessage(info.vault, info.vault, [
    systemTransferIx(info.vault, friend(), taken),
  ])
  const swap = { ...quoted, txBase64: serializeSignedSolanaTx(message, new Uint8Array(64)) }
  const before = await view()
  expect(await swapPqSolana({ ...me, swap })).toMatchObject({
    is: 'unsent',
    error: { message: expect.stringMatching(/^Refusing to sign/) as string },
  })
  expect(await view()).toMatchObject({ vaultLamports: before.vaultLamports, heldSlots: [] })
})

/** What the program says when `run` comes with the signature of `signed`. */
async function verdict(
  me: VaultRequest,
  { signed, run, nonce = 0n }: { signed: SolanaInstruction; run: SolanaInstruction; nonce?: bigint },
): Promise<unknown> {
  let err: unknown
  await runForPayer(me, async (vault) => {
    const { chain, info } = vault
    const state = await readVaultState(chain, info.state)
    const slot = await findFreeBufferSlot(vault)
    const places = { ...info, buffer: pqVaultBufferPda(info.payer, slot).address }
    const validUntil = Math.floor(Date.now() / 1000) + 300
    const signature = await me.keyring.signPqSolanaExec(me.account.id, {
      expandedOp: bytesToHex(compileVaultOp(places, [signed]).expanded),
      nonce: String((state?.nonce ?? 0n) + nonce),
      validUntil,
      hotIndex: state?.hotIndex ?? 0,
    })
    await uploadToBuffer(vault, slot, hexToBytes(signature))
    const { accounts, wire } = compileVaultOp(places, [run])
    const execute = pqVaultExecIx(accounts, slot, validUntil, wire)
    err = (await simulateVaultTx(chain, compileSolanaMessage(info.payer, info.payer, [execute]))).err
    throw new Error('only tried')
  })
  return err
}

test('the program runs what was signed, for the present nonce, and nothing else', async () => {
  const { me, info, pay, view } = await payer()
  await pay()
  const [one, two] = [1n, 2n].map((sol) => systemTransferIx(info.vault, info.payer, sol * SOL)) as [
    SolanaInstruction,
    SolanaInstruction,
  ]
  const refused = { InstructionError: [0, { Custom: 1 }] }
  expect(await verdict(me, { signed: one, run: one })).toBeUndefined()
  expect(await verdict(me, { signed: one, run: two })).toEqual(refused)
  expect(await verdict(me, { signed: one, run: one, nonce: -1n })).toEqual(refused)

  const { heldSlots, payerLamports } = await view()
  expect(heldSlots).toEqual([0, 1, 2])
  expect(await cleanupPqSolana(me, heldSlots)).toMatchObject({ is: 'done' })
  const after = await view()
  expect(after.heldSlots).toEqual([])
  // Three times the rent of a signature, less the fee.
  expect(after.payerLamports - payerLamports).toBe(3n * 28_786_560n - 5_000n)
})

/** As if the tab died when the main account signs its nth transaction. */
const cutAt = (at: number, { keyring }: VaultRequest) => {
  let signed = 0
  return {
    keyring: {
      pqSolanaInfo: keyring.pqSolanaInfo,
      signPqSolanaExec: keyring.signPqSolanaExec,
      signPqSolanaRotate: keyring.signPqSolanaRotate,
      signSolanaMessage: (id: string, message: Uint8Array) =>
        ++signed === at ? Promise.reject(new Error('cut')) : keyring.signSolanaMessage(id, message),
    },
  }
}

describe.each([
  ['between the uploads', 3],
  ['before the last transaction', 5],
])('cut %s', (_, at) => {
  test('a payment and a rotation change nothing, and the next ones work', async () => {
    const { me, pay, arrived, view } = await payer(1)
    if (!(await view()).state) await pay()
    const before = await arrived()
    const hotIndex = (await view()).state?.hotIndex ?? 0
    expect(await pay(cutAt(at, me))).toMatchObject({ is: 'unsent' })
    expect(await rotatePqSolana({ ...me, ...cutAt(at, me) })).toMatchObject({ is: 'unsent' })
    expect(await rotatePqSolana(me)).toMatchObject({ is: 'done' })
    expect(await pay()).toMatchObject({ is: 'done' })
    expect(await arrived()).toBe(before + SOL)
    expect((await view()).state).toMatchObject({ hotIndex: hotIndex + 1, hotUses: 1 })
  })
})

test('a payment whose answer is lost arrives once; one that nobody saw end is told of before the next', async () => {
  const { pay, arrived } = await payer()
  let end: (() => void) | undefined
  const silence = () => world().fault('solana', { ...FAULTS.busy, times: 1000 })
  const lost: VaultOutcome = await pay({
    timeoutMs: 300,
    onProgress: ({ step }) => step === 'waiting' && (end ??= silence()),
  })
  end?.()
  expect(lost).toMatchObject({ is: 'unsure' })
  expect(await pay()).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
  expect(await arrived()).toBe(SOL)
  expect(lost.is === 'unsure' && (await lost.checkStatus())).toMatchObject({ is: 'done' })
  expect(await pay()).toMatchObject({ is: 'done' })
  expect(await arrived()).toBe(2n * SOL)
})

test('a payment that arrived while the wallet was locked is told of before the next', async () => {
  const { pay, arrived } = await payer()
  const onProgress: OnProgress = ({ step }) => step === 'waiting' && void sessionHooks.lock.run(0)
  expect(await pay({ onProgress })).toMatchObject({ is: 'done' })
  expect(await pay()).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
  expect(await pay()).toMatchObject({ is: 'done' })
  expect(await arrived()).toBe(2n * SOL)
})

test('a device whose clock is 20 minutes slow pays', async () => {
  const { pay, arrived } = await payer(1)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 1_200_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await pay()).toMatchObject({ is: 'done' })
  expect(await arrived()).toBe(SOL)
})
