import {
  AccountRole,
  appendTransactionMessageInstructions,
  compressTransactionMessageUsingAddressLookupTables,
  createNoopSigner,
  createTransactionMessage,
  generateKeyPairSigner,
  getBase64EncodedWireTransaction,
  lamports,
  pipe,
  setTransactionMessageFeePayerSigner,
  setTransactionMessageLifetimeUsingBlockhash,
  signTransactionMessageWithSigners,
  type Address,
  type Instruction,
} from '@solana/kit'
import { getTransferSolInstruction, SYSTEM_PROGRAM_ADDRESS } from '@solana-program/system'
import { getMintToInstruction, TOKEN_PROGRAM_ADDRESS } from '@solana-program/token'
import { expect, onTestFinished, test } from 'vitest'

import { createWorld } from '#world/world.ts'
import { derivedAddress, tokenAccountOf, WRAPPED_SOL } from './addresses.ts'
import { ProgramError, type Model } from './models.ts'

const SHOP = 'Shop111111111111111111111111111111111111111' as Address
const TILL = derivedAddress(SHOP, 'till')
const MINT = derivedAddress(SHOP, 'mint')
const SOL = 1_000_000_000
const FEE = 5_000

/** Sells one token for one SOL, at most three at once. */
const shop: Model = ({ data }, { account, signer, call }) => {
  const count = data?.[0] ?? 0
  call(
    getTransferSolInstruction({
      source: createNoopSigner(signer(0)),
      destination: TILL,
      amount: count * SOL,
    }),
  )
  if (count > 3) throw new ProgramError(6001, 'Too many')
  const mintAuthority = createNoopSigner(TILL)
  call(getMintToInstruction({ mint: MINT, token: account(1), mintAuthority, amount: count }), [TILL])
}

async function openShop(model = shop) {
  const world = await createWorld()
  onTestFinished(world.close)
  const [solana, buyer] = await Promise.all([world.solana(), generateKeyPairSigner()])
  solana.addModel(SHOP, model)
  solana.addMint(MINT, 0)
  await world.fund('solana', buyer.address, '0', MINT)
  solana.addMint(MINT, 0, { authority: TILL })
  await world.fund('solana', buyer.address, '10')
  const token = tokenAccountOf(buyer.address, MINT)
  const table = { [solana.addLookupTable([TILL, MINT, token])]: [TILL, MINT, token] }

  const rpc = async (method: string, ...params: unknown[]) => {
    const body = JSON.stringify({ jsonrpc: '2.0', id: 1, method, params })
    // oxlint-disable-next-line typescript/no-explicit-any -- a node's answers have many shapes
    return (await (await world.fetch('/rpc/solana', { method: 'POST', body })).json()) as any
  }
  const buy = (count: number, tillRole = AccountRole.WRITABLE): Instruction => ({
    programAddress: SHOP,
    data: Uint8Array.of(count),
    accounts: [
      { address: buyer.address, role: AccountRole.WRITABLE_SIGNER },
      { address: token, role: AccountRole.WRITABLE },
      { address: MINT, role: AccountRole.WRITABLE },
      { address: TILL, role: tillRole },
    ],
  })
  const submit = async (method: string, instructions: Instruction[], options: object = {}) => {
    const lifetime = (await rpc('getLatestBlockhash')).result.value
    const transaction = await signTransactionMessageWithSigners(
      pipe(
        createTransactionMessage({ version: 0 }),
        (message) => setTransactionMessageFeePayerSigner(buyer, message),
        (message) => setTransactionMessageLifetimeUsingBlockhash(lifetime, message),
        (message) => appendTransactionMessageInstructions(instructions, message),
        (message) => compressTransactionMessageUsingAddressLookupTables(message, table),
      ),
    )
    return rpc(method, getBase64EncodedWireTransaction(transaction), { encoding: 'base64', ...options })
  }
  const holds = async () => [
    (await rpc('getBalance', buyer.address)).result.value,
    (await rpc('getTokenAccountBalance', token)).result.value.amount,
  ]
  return { world, buyer, rpc, buy, submit, holds }
}

test('a modelled program moves real tokens through a lookup table, and the fee is charged once', async () => {
  const { rpc, buy, submit, holds } = await openShop()
  const budget = (...data: number[]) => ({
    programAddress: 'ComputeBudget111111111111111111111111111111' as Address,
    data: Uint8Array.from(data),
  })
  // 65,536 units at 2^24 micro-lamports each.
  const priority = [budget(2, 0, 0, 1, 0), budget(3, 0, 0, 0, 1, 0, 0, 0, 0)]
  const { result: signature } = await submit('sendTransaction', [...priority, buy(2), buy(1)])
  expect(await holds()).toEqual([7 * SOL - FEE - 1_099_512, '3'])
  expect((await rpc('getSignaturesForAddress', TILL)).result).toMatchObject([{ signature, err: null }])
  expect((await rpc('getAccountInfo', SHOP)).result.value.executable).toBe(true)
})

test('a simulation shows what would be and who was called, and keeps nothing', async () => {
  const { buyer, buy, submit, holds } = await openShop()
  const options = { innerInstructions: true, accounts: { addresses: [buyer.address] } }
  expect((await submit('simulateTransaction', [buy(2)], options)).result.value).toMatchObject({
    err: null,
    accounts: [{ lamports: 8 * SOL - FEE }],
    innerInstructions: [
      {
        index: 0,
        instructions: [{ programId: SYSTEM_PROGRAM_ADDRESS }, { programId: TOKEN_PROGRAM_ADDRESS }],
      },
    ],
  })
  expect(await holds()).toEqual([10 * SOL, '0'])
})

test('a refusal undoes the earlier steps: for nothing in the preflight, for the fee in a block', async () => {
  const { rpc, buy, submit, holds } = await openShop()
  const { error } = await submit('sendTransaction', [buy(1), buy(4)])
  expect(error.message).toMatch(/Instruction 1: custom program error: 0x1771$/)
  expect(await holds()).toEqual([10 * SOL, '0'])

  const { result } = await submit('sendTransaction', [buy(1), buy(4)], { skipPreflight: true })
  const [{ err }] = (await rpc('getSignatureStatuses', [result])).result.value
  expect(err).toEqual({ InstructionError: [1, { Custom: 6001 }] })
  expect(await holds()).toEqual([10 * SOL - FEE, '0'])
})

const credits: Model = (_, { read, write }) => write({ ...read(TILL), lamports: lamports(10n ** 9n) })
const rewrites: Model = (_, { account, read, write }) =>
  write({ ...read(account(1)), data: new Uint8Array(165) })

test.each([
  ['pays into an account that is not writable', shop, AccountRole.READONLY, 'PrivilegeEscalation'],
  ['makes lamports out of nothing', credits, AccountRole.WRITABLE, 'UnbalancedInstruction'],
  ["writes another program's account", rewrites, AccountRole.WRITABLE, 'ExternalAccountDataModified'],
])('a model that %s fails', async (_, model, tillRole, name) => {
  const { buy, submit } = await openShop(model)
  const { value } = (await submit('simulateTransaction', [buy(1, tillRole)])).result
  expect(value.err).toEqual({ InstructionError: [0, name] })
})

test('the real runtime reads the same lookup tables, and wraps SOL', async () => {
  const { world, buyer, rpc, submit } = await openShop()
  await submit('sendTransaction', [
    getTransferSolInstruction({ source: buyer, destination: TILL, amount: SOL }),
  ])
  expect((await rpc('getBalance', TILL)).result.value).toBe(SOL)
  await world.fund('solana', buyer.address, '1.5', WRAPPED_SOL)
  const wrapped = await rpc('getTokenAccountBalance', tokenAccountOf(buyer.address, WRAPPED_SOL))
  expect(wrapped.result.value.uiAmountString).toBe('1.5')
})
