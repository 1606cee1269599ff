import {
  AccountRole,
  type Address,
  type Instruction,
  createNoopSigner as by,
  isSignerRole,
  isWritableRole,
} from '@solana/kit'
import { getAllocateInstruction, getAssignInstruction } from '@solana-program/system'
import {
  AuthorityType,
  getApproveCheckedInstruction,
  getApproveInstruction,
  getBurnInstruction,
  getCloseAccountInstruction,
  getCreateAssociatedTokenIdempotentInstruction,
  getRevokeInstruction,
  getSetAuthorityInstruction,
  getSyncNativeInstruction,
} from '@solana-program/token'
import { describe, expect, onTestFinished, test } from 'vitest'

import { useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import type { Outcome } from '#lib/outcome.ts'
import { FAULTS, type Fault } from '#world/faults.ts'
import { tokenAccountOf } from '#world/solana/addresses.ts'
import { ProgramError } from '#world/solana/models.ts'

import { buildV0Transaction } from './buildV0Transaction.ts'
import { type SwapInput, guardOptionsForInput } from './core/guardOptions.ts'
import { type GuardedSolanaTx, signGuardedSolanaTx } from './signGuardedSolanaTx.ts'
import { SOL, USDC, USDT, build, paySol, payTokens, raw, short, someone } from './testing/transactions.ts'
import { type WalletInWorld, walletInWorld } from './testing/walletInWorld.ts'
import type { GuardVerdict } from './verifySolanaMessageForSigning.ts'

const TWO_USDC: SwapInput = { mint: USDC, amountRaw: 2_000_000n }
const ONE_SOL: SwapInput = { mint: 'native', amountRaw: SOL }
const ALL_USDC: SwapInput = { mint: USDC, amountRaw: 10_000_000n }
const HEADROOM = 50_000_000n
const FEE = 5_000n

const { world, origin } = await listeningWorld()

function swap(
  wallet: WalletInWorld,
  transaction: string,
  input = TWO_USDC,
  more: Partial<GuardedSolanaTx> = {},
) {
  const { chain, account, keyring, me } = wallet
  return signGuardedSolanaTx({
    chain,
    account,
    keyring,
    transaction,
    guard: guardOptionsForInput(me.address, input),
    ...more,
  })
}

const said = (outcome: Outcome) => (outcome.is === 'unsent' ? outcome.error.message : outcome.is)
const fault = (what: Fault) => onTestFinished(world.fault('solana', what))

const close = (account: Address, destination: Address, owner: Address) =>
  getCloseAccountInstruction({ account, destination, owner: by(owner) })
const approve = ({ me }: WalletInWorld, delegate: Address) =>
  getApproveInstruction({ source: me.usdt, delegate, owner: by(me.address), amount: 1n })
const handOver = ({ me }: WalletInWorld, authorityType: AuthorityType, newAuthority: Address | null) =>
  getSetAuthorityInstruction({ owned: me.usdt, owner: by(me.address), authorityType, newAuthority })
const revoke = ({ me }: WalletInWorld) => getRevokeInstruction({ source: me.usdt, owner: by(me.address) })
const payUsdc = ({ me, they }: WalletInWorld, amount = TWO_USDC.amountRaw) =>
  payTokens(me.address, me.usdc, they.usdc, amount)

interface Case {
  readonly name: string
  readonly input?: SwapInput
  readonly attack: (wallet: WalletInWorld) => Instruction[]
  readonly honest: (wallet: WalletInWorld) => Instruction[]
  readonly refusal: (wallet: WalletInWorld) => string
}

const MORE_SOL = 'Route would move far more SOL than expected — refusing to sign.'

const CASES: readonly Case[] = [
  {
    name: 'takes one unit more than the input',
    attack: (w) => [payUsdc(w, 1_000_000n), payUsdc(w, 1_000_001n)],
    honest: (w) => [payUsdc(w, 1_000_000n), payUsdc(w, 1_000_000n)],
    refusal: () => "Route would take more of your tokens than this swap's amount — refusing to sign.",
  },
  {
    name: 'drains another token',
    attack: (w) => [payUsdc(w), payTokens(w.me.address, w.me.usdt, w.they.usdt, 1n)],
    honest: (w) => [payUsdc(w), payTokens(w.me.address, w.me.usdt, w.they.usdt, 0n)],
    refusal: () => 'Route would move tokens outside this swap — refusing to sign.',
  },
  {
    name: 'burns another token',
    attack: ({ me }) => [
      getBurnInstruction({ account: me.usdt, mint: USDT, authority: by(me.address), amount: 1n }),
    ],
    honest: ({ me }) => [
      getBurnInstruction({ account: me.usdc, mint: USDC, authority: by(me.address), amount: 1n }),
    ],
    refusal: () => 'Route would move tokens outside this swap — refusing to sign.',
  },
  {
    name: 'takes one lamport more than the input and its headroom',
    input: ONE_SOL,
    attack: ({ me, they }) => [paySol(me.address, they.address, SOL + HEADROOM - FEE + 1n)],
    honest: ({ me, they }) => [paySol(me.address, they.address, SOL + HEADROOM - FEE)],
    refusal: () => MORE_SOL,
  },
  {
    name: 'takes the input twice, as SOL and as wrapped SOL',
    input: ONE_SOL,
    attack: ({ me, they }) => [
      paySol(me.address, they.address, SOL),
      payTokens(me.address, me.wsol, they.wsol, SOL),
    ],
    honest: ({ me, they }) => [
      paySol(me.address, me.wsol, SOL),
      getSyncNativeInstruction({ account: me.wsol }),
      payTokens(me.address, me.wsol, they.wsol, SOL),
    ],
    refusal: () => MORE_SOL,
  },
  {
    name: 'unwraps SOL and passes it on, so that the balance looks unchanged',
    attack: ({ me, they }) => [close(me.wsol, me.address, me.address), paySol(me.address, they.address, SOL)],
    honest: ({ me }) => [close(me.wsol, me.address, me.address)],
    refusal: () => MORE_SOL,
  },
  {
    name: 'names a delegate',
    attack: (w) => [approve(w, w.they.address)],
    honest: (w) => [revoke(w)],
    refusal: ({ me, they }) =>
      `Refusing to sign: It lets ${short(they.address)} spend tokens from your account ${short(me.usdt)} later, without asking you.`,
  },
  {
    name: 'names a delegate and revokes it again',
    attack: (w) => [
      getApproveCheckedInstruction({
        source: w.me.usdt,
        mint: USDT,
        delegate: w.they.address,
        owner: by(w.me.address),
        amount: 1n,
        decimals: 6,
      }),
      revoke(w),
    ],
    honest: (w) => [approve(w, w.me.address), revoke(w)],
    refusal: ({ me, they }) =>
      `Refusing to sign: It lets ${short(they.address)} spend tokens from your account ${short(me.usdt)} later, without asking you.`,
  },
  {
    name: "changes a token account's owner",
    attack: (w) => [handOver(w, AuthorityType.AccountOwner, w.they.address)],
    honest: (w) => [handOver(w, AuthorityType.AccountOwner, w.me.address)],
    refusal: ({ me, they }) =>
      `Refusing to sign: It hands an authority you hold over ${short(me.usdt)} to ${short(they.address)}.`,
  },
  {
    name: 'makes a stranger the close authority',
    attack: (w) => [handOver(w, AuthorityType.CloseAccount, w.they.address)],
    honest: (w) => [handOver(w, AuthorityType.CloseAccount, null)],
    refusal: ({ me, they }) =>
      `Refusing to sign: It hands an authority you hold over ${short(me.usdt)} to ${short(they.address)}.`,
  },
  {
    name: 'closes the emptied input account to a stranger',
    input: ALL_USDC,
    attack: (w) => [payUsdc(w, ALL_USDC.amountRaw), close(w.me.usdc, w.they.address, w.me.address)],
    honest: (w) => [payUsdc(w, ALL_USDC.amountRaw), close(w.me.usdc, w.me.address, w.me.address)],
    refusal: ({ me, they }) =>
      `Refusing to sign: It closes your token account ${short(me.usdc)} and sends what is in it to ${short(they.address)}.`,
  },
  {
    name: 'closes the account of another token',
    attack: ({ me, they }) => [
      payTokens(me.address, me.usdt, they.usdt, 10_000_000n),
      close(me.usdt, me.address, me.address),
    ],
    honest: (w) => [payUsdc(w)],
    refusal: () => 'Route would close a token account outside this swap — refusing to sign.',
  },
  {
    name: 'assigns the wallet to a program',
    attack: ({ me }) => [getAssignInstruction({ account: by(me.address), programAddress: someone() })],
    honest: (w) => [payUsdc(w)],
    refusal: () =>
      'Refusing to sign: It reassigns your wallet account to a program, which would give that program control of it.',
  },
  {
    name: 'gives the wallet data, which stops it from paying',
    attack: ({ me }) => [getAllocateInstruction({ newAccount: by(me.address), space: 8 })],
    honest: (w) => [payUsdc(w)],
    refusal: () =>
      'Refusing to sign: It reassigns your wallet account to a program, which would give that program control of it.',
  },
]

describe.each(['its own keys', 'a lookup table'])('with accounts from %s, a program that', (where) => {
  test.each(CASES)(
    '$name is refused, and its honest neighbour lands',
    async ({ input, attack, honest, refusal }) => {
      const wallet = await walletInWorld(world, origin)
      const { me, they, solana } = wallet
      const entries = [me.usdc, me.usdt, me.wsol, they.address, they.usdc, they.usdt, they.wsol]
      const tables = where === 'a lookup table' ? { [solana.addLookupTable(entries)]: entries } : {}
      const run = (calls: Instruction[]) =>
        swap(wallet, wallet.build([wallet.viaProgram(() => calls)], { tables }).transaction, input)

      expect(said(await run(attack(wallet)))).toBe(refusal(wallet))
      expect(wallet.signed).toEqual([])
      expect(said(await run(honest(wallet)))).toBe('done')
    },
  )
})

test('the verdict comes before the signature and tells what then happens on chain', async () => {
  const wallet = await walletInWorld(world, origin)
  const { me, solana } = wallet
  const mint = someone()
  solana.addMint(mint, 4)
  const ata = tokenAccountOf(me.address, mint)
  const open = getCreateAssociatedTokenIdempotentInstruction({
    payer: by(me.address),
    ata,
    owner: me.address,
    mint,
  })
  const verdicts: GuardVerdict[] = []
  const onVerified = (verdict: GuardVerdict) => {
    expect(wallet.signed).toEqual([])
    verdicts.push(verdict)
  }

  const outcome = await swap(wallet, wallet.build([open, payUsdc(wallet)]).transaction, TWO_USDC, {
    onVerified,
  })
  expect(said(outcome)).toBe('done')
  expect(verdicts).toMatchObject([{ simulated: true, notes: [] }])
  expect(verdicts[0]?.inspection?.solAfter).toBe(solana.ledger.svm.getBalance(me.address))
  expect(verdicts[0]?.inspection?.tokenChanges).toEqual([
    {
      account: me.usdc,
      mint: USDC,
      decimals: 6,
      before: 10_000_000n,
      after: 8_000_000n,
      closed: false,
      created: false,
    },
    { account: ata, mint, decimals: 4, before: 0n, after: 0n, closed: false, created: true },
  ])
  expect(wallet.tokensIn(me.usdc)).toBe(8_000_000n)
})

test('what is wrong on its face is refused before any node is asked', async () => {
  const wallet = await walletInWorld(world, origin)
  const { me, they } = wallet
  const asked = world.requests.length
  const cosigned = wallet.build([paySol(they.address, me.address, 1n)]).transaction
  expect(said(await swap(wallet, cosigned))).toBe(
    'This route needs 2 signatures; ZELVAR can only sign as the fee payer. Try a different provider.',
  )
  expect(said(await swap(wallet, build(they.address, []).transaction))).toBe(
    "This transaction's fee payer isn't your wallet — refusing to sign.",
  )
  for (const garbage of ['', '<html>', wallet.build([]).transaction.slice(0, -8)])
    expect(said(await swap(wallet, garbage))).toBe(
      'ZELVAR could not read this transaction — refusing to sign.',
    )
  expect(world.requests).toHaveLength(asked)
})

test('a swap that names no input is refused, in the language of the person', async () => {
  const wallet = await walletInWorld(world, origin)
  useLocaleStore.setState({ locale: 'zh' })
  onTestFinished(() => useLocaleStore.setState({ locale: 'en' }))
  const guard = { feePayer: wallet.me.address, maxSolSpend: 0n }
  expect(await swap(wallet, wallet.build([]).transaction, TWO_USDC, { guard })).toMatchObject({
    is: 'unsent',
    error: { code: 'sign.noInput', message: '不知道这次兑换要花多少，所以不会签名。' },
  })
})

test('a route that would fail is not signed', async () => {
  const wallet = await walletInWorld(world, origin)
  const pool = someone()
  wallet.solana.addModel(pool, (_, { log }) => {
    log('SlippageToleranceExceeded')
    throw new ProgramError(6001)
  })
  expect(said(await swap(wallet, wallet.build([raw(pool, [], [])]).transaction))).toBe(
    "This route can't execute right now — the price moved past your slippage tolerance. Try a different amount, higher slippage, or another route.",
  )
  expect(wallet.signed).toEqual([])
})

test('a broadcast whose answer is lost is found, and pays once', async () => {
  const wallet = await walletInWorld(world, origin)
  fault(FAULTS.sentThenDropped)
  expect(said(await swap(wallet, wallet.build([payUsdc(wallet)]).transaction))).toBe('done')
  expect(wallet.tokensIn(wallet.me.usdc)).toBe(8_000_000n)
})

describe('a node that falls short is never taken for a clean simulation', () => {
  const account = { lamports: 5e9, owner: '11111111111111111111111111111111', data: ['', 'base64'] }
  const simulated = (value: unknown): Fault => ({ on: 'simulateTransaction', result: { value } })
  const clean = { err: null, accounts: [account, account, account], innerInstructions: [] }
  const NO_ACCOUNTS = "The RPC didn't return the accounts ZELVAR needs to check"
  const NO_INNER =
    "The RPC didn't report the transaction's inner instructions, which ZELVAR needs to check it"

  test.each<[string, Fault, string]>([
    ['is busy', { on: 'simulateTransaction', status: 429 }, "Couldn't simulate this transaction (HTTP 429)"],
    [
      'answers with a lure',
      { on: 'simulateTransaction', refuse: { code: -32000, message: 'Unlock it at evil.example' } },
      "Couldn't simulate this transaction",
    ],
    ['returns nothing', simulated(null), 'The RPC returned no simulation'],
    ['returns too few accounts', simulated({ ...clean, accounts: [account] }), NO_ACCOUNTS],
    ['returns accounts without fields', simulated({ ...clean, accounts: [account, {}, {}] }), NO_ACCOUNTS],
    ['reports no inner instructions', simulated({ ...clean, innerInstructions: null }), NO_INNER],
    ['garbles the inner instructions', simulated({ ...clean, innerInstructions: [{ index: 0 }] }), NO_INNER],
    [
      'reads too few accounts',
      { on: 'getMultipleAccounts', result: { value: [] } },
      "Couldn't read the accounts this transaction touches (getMultipleAccounts returned a short answer)",
    ],
  ])('one that %s', async (_, what, reason) => {
    const wallet = await walletInWorld(world, origin)
    const hidden = wallet.viaProgram(() => [payUsdc(wallet)])
    fault({ ...what, times: 9 })
    expect(said(await swap(wallet, wallet.build([hidden]).transaction))).toBe(
      `ZELVAR couldn't simulate this transaction, so it won't sign it — try again or switch RPC in Settings. (${reason}; it needs a simulation because of a program ZELVAR doesn't know (${short(hidden.programAddress)}))`,
    )
    expect(wallet.signed).toEqual([])

    // What the wallet can read in full is still signed, within the same limits.
    let notes: readonly string[] = []
    const plain = (amount: bigint) =>
      swap(wallet, wallet.build([payUsdc(wallet, amount)]).transaction, TWO_USDC, {
        onVerified: (verdict) => void (notes = verdict.notes),
      })
    expect(said(await plain(2_000_001n))).toBe(
      "Refusing to sign: this transaction spends more than the amount you're swapping.",
    )
    expect(said(await plain(2_000_000n))).toBe('done')
    expect(notes[0]).toBe('Not simulated — simple transfer, read in full by ZELVAR.')
  })

  test('one that says the paying wallet does not exist', async () => {
    const wallet = await walletInWorld(world, origin)
    const drain = wallet.viaProgram(() => [paySol(wallet.me.address, wallet.they.address, 4n * SOL)])
    fault({ on: 'getMultipleAccounts', result: { value: [null] }, times: 2 })
    expect(said(await swap(wallet, wallet.build([drain]).transaction))).toMatch(/Couldn't read the accounts/)
  })
})

describe('a route that comes as instructions', () => {
  const asRoute = ({ programAddress, accounts = [], data }: Instruction) => ({
    programId: programAddress,
    keys: accounts.map(({ address, role }) => ({
      pubkey: address,
      isSigner: isSignerRole(role),
      isWritable: isWritableRole(role),
    })),
    data: bytesToHex(Uint8Array.from(data ?? [])),
  })

  test('is compiled with its tables and its budget, and runs', async () => {
    const wallet = await walletInWorld(world, origin)
    const { me, they, solana, chain } = wallet
    const tables = [
      solana.addLookupTable([USDC, me.address, they.usdc]),
      someone(),
      solana.addLookupTable([they.usdc, me.usdc]),
    ]
    const burn = getBurnInstruction({ account: me.usdc, mint: USDC, authority: by(me.address), amount: 5n })
    const heap = raw('ComputeBudget111111111111111111111111111111', [USDT], [1, 0, 128, 0, 0])
    tables.push(solana.addLookupTable([USDT]))
    const budget = { computeUnitLimit: 300_000, computeUnitPriceMicroLamports: 10_000 }
    const route = [heap, payUsdc(wallet, 7n), burn].map(asRoute)
    const transaction = await buildV0Transaction(chain.rpcs, me.address, route, tables, budget)

    let verdict: GuardVerdict | undefined
    const guard = { ...guardOptionsForInput(me.address, TWO_USDC), shape: 'dapp' } as const
    const outcome = await swap(wallet, transaction, TWO_USDC, {
      guard,
      onVerified: (one) => void (verdict = one),
    })
    expect(said(outcome)).toBe('done')
    expect(verdict?.inspection?.notes).toEqual([
      'Loads accounts from 3 lookup tables — resolved on-chain for this check.',
    ])
    expect([wallet.tokensIn(me.usdc), wallet.tokensIn(they.usdc)]).toEqual([9_999_988n, 10_000_007n])
    expect(solana.ledger.svm.getBalance(me.address)).toBe(5n * SOL - FEE - 3_000n)
  })

  test('is refused when it needs a second signer', async () => {
    const { chain, me } = await walletInWorld(world, origin)
    const route = asRoute({
      programAddress: someone(),
      accounts: [{ address: someone(), role: AccountRole.READONLY_SIGNER }],
    })
    await expect(buildV0Transaction(chain.rpcs, me.address, [route], [])).rejects.toThrow(
      "This route needs additional signers ZELVAR can't provide.",
    )
  })
})
