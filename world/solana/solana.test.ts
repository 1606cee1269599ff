import {
  address,
  appendTransactionMessageInstruction,
  createTransactionMessage,
  generateKeyPairSigner,
  getAddressDecoder,
  getBase64EncodedWireTransaction,
  getSignatureFromTransaction,
  pipe,
  setTransactionMessageFeePayerSigner,
  setTransactionMessageLifetimeUsingBlockhash,
  signTransactionMessageWithSigners,
  type Address,
  type KeyPairSigner,
} from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import { afterAll, beforeAll, expect, test } from 'vitest'

import { createWorld, type World } from '#world/world.ts'

const TOKENS = address('TokenkegQfeZyiNwAJbNbGKPFXCWuBvf9Ss623VQ5DA')
let world: World
beforeAll(async () => {
  world = await createWorld()
})
afterAll(() => world.close())

async function ask<T>(method: string, ...params: unknown[]): Promise<{ result: T; error?: Refusal }> {
  const body = JSON.stringify({ jsonrpc: '2.0', id: 1, method, params })
  return (await (await world.fetch('/rpc/solana', { method: 'POST', body })).json()) as { result: T }
}
interface Refusal {
  code: number
  message: string
}
type InContext<T> = { value: T }

async function payer(): Promise<KeyPairSigner> {
  const signer = await generateKeyPairSigner()
  await world.fund('solana', signer.address, '2')
  return signer
}

async function payment(from: KeyPairSigner, to: Address, lamports: bigint) {
  const { result } = await ask<InContext<{ blockhash: string }>>('getLatestBlockhash')
  const lifetime = { blockhash: result.value.blockhash, lastValidBlockHeight: 0n }
  const signed = await signTransactionMessageWithSigners(
    pipe(
      createTransactionMessage({ version: 'legacy' }),
      (message) => setTransactionMessageFeePayerSigner(from, message),
      (message) => setTransactionMessageLifetimeUsingBlockhash(lifetime as never, message),
      (message) =>
        appendTransactionMessageInstruction(
          getTransferSolInstruction({ source: from, destination: to, amount: lamports }),
          message,
        ),
    ),
  )
  return { wire: getBase64EncodedWireTransaction(signed), signature: getSignatureFromTransaction(signed) }
}

const send = (wire: string) => ask<string>('sendTransaction', wire, { encoding: 'base64' })
const balance = async (owner: string) => (await ask<InContext<number>>('getBalance', owner)).result.value
const status = async (signature: string) =>
  (await ask<InContext<[{ err: unknown } | null]>>('getSignatureStatuses', [signature])).result.value[0]

test('a payment moves lamports once, and both sides see it', async () => {
  const [from, to] = [await payer(), (await generateKeyPairSigner()).address]
  const { wire, signature } = await payment(from, to, 1_000_000_000n)
  expect((await send(wire)).result).toBe(signature)
  expect(await status(signature)).toMatchObject({ err: null })
  expect(await balance(to)).toBe(1_000_000_000)
  expect(await balance(from.address)).toBe(999_995_000)
  expect((await send(wire)).error).toMatchObject({
    code: -32002,
    message: 'Transaction simulation failed: This transaction has already been processed',
  })
  const { result } = await ask<{ signature: string }[]>('getSignaturesForAddress', to, { limit: 15 })
  expect(result.map((one) => one.signature)).toEqual([signature])
})

test('what a node refuses never lands', async () => {
  const [from, to] = [await payer(), (await generateKeyPairSigner()).address]
  const tooMuch = await payment(from, to, 5_000_000_000n)
  const late = await payment(from, to, 1_000_000n)
  const good = await payment(from, to, 1_000_000n)
  const forged = `${good.wire.slice(0, 20)}${good.wire[20] === 'A' ? 'B' : 'A'}${good.wire.slice(21)}`
  expect((await send(forged)).error?.message).toBe('Transaction signature verification failure')
  expect((await send(tooMuch.wire)).error).toMatchObject({
    code: -32002,
    message: 'Transaction simulation failed: Error processing Instruction 0: custom program error: 0x1',
    data: { err: { InstructionError: [0, { Custom: 1 }] } },
  })
  await world.advance(120_000)
  expect((await send(late.wire)).error?.message).toBe('Transaction simulation failed: Blockhash not found')
  expect(await balance(to)).toBe(0)
})

test('while no blocks are made a payment waits', async () => {
  const [from, to] = [await payer(), (await generateKeyPairSigner()).address]
  const { wire, signature } = await payment(from, to, 5_000_000n)
  await world.mining('solana', false)
  expect((await send(wire)).result).toBe(signature)
  expect(await status(signature)).toBeNull()
  await world.mining('solana', true)
  expect(await status(signature)).toMatchObject({ err: null })
  expect(await balance(to)).toBe(5_000_000)
})

test('tokens arrive in accounts that a wallet can list, of both programs', async () => {
  const owner = (await generateKeyPairSigner()).address
  await world.fund('solana', owner, '12.5', 'USDC')
  await world.fund('solana', owner, '12.5', 'USDC')
  await world.fund('solana', owner, '3', 'PYUSD')
  const held = async (programId: string) => {
    const { result } = await ask<InContext<{ account: { data: { parsed: { info: object } } } }[]>>(
      'getTokenAccountsByOwner',
      owner,
      { programId },
      { encoding: 'jsonParsed' },
    )
    return result.value.map((one) => one.account.data.parsed.info)
  }
  expect(await held(TOKENS)).toMatchObject([
    {
      mint: 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v',
      tokenAmount: { amount: '25000000', decimals: 6, uiAmountString: '25' },
    },
  ])
  expect(await held('TokenzQdBNbLqP5VEhdkAS6EPFLC1PHnBqCXEpPxuEb')).toMatchObject([
    { tokenAmount: { amount: '3000000' } },
  ])
})

test('a trial run tells what an unsigned payment would leave', async () => {
  const [from, to] = [await payer(), (await generateKeyPairSigner()).address]
  const { wire } = await payment(from, to, 1_000_000_000n)
  const unsigned = Buffer.from(wire, 'base64').fill(0, 1, 65).toString('base64')
  const { result } = await ask<InContext<{ err: unknown; accounts: { lamports: number }[] }>>(
    'simulateTransaction',
    unsigned,
    {
      encoding: 'base64',
      sigVerify: false,
      replaceRecentBlockhash: true,
      accounts: { addresses: [from.address, to], encoding: 'base64' },
    },
  )
  expect(result.value.err).toBeNull()
  expect(result.value.accounts.map(({ lamports }) => lamports)).toEqual([999_995_000, 1_000_000_000])
  expect(await balance(to)).toBe(0)
})

test('the record of a .sol name holds its owner', async () => {
  const owner = (await generateKeyPairSigner()).address
  await world.name('bonfida.sol', owner)
  // The published record address of this name.
  const record = 'Crf8hzfthWGbGbLTVCiqRqV5MVnbpHB1L9KQMd6gsinb'
  const { result } = await ask<InContext<{ data: [string]; owner: string } | null>>(
    'getAccountInfo',
    record,
    { encoding: 'base64' },
  )
  expect(result.value?.owner).toBe('namesLPneVptA9Z5rqUDD9tMTWEJwofgaYwp8cawRkX')
  const data = Buffer.from(result.value?.data[0] ?? '', 'base64')
  expect(getAddressDecoder().decode(data, 32)).toBe(owner)
})
