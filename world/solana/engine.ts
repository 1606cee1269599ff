/*
 * Runs a Solana chain in this process, around a ledger and its virtual machine. State gets in by
 * two ways: `setAccount`, and the helpers built on it, write accounts directly, while `send` and
 * `pay` go through signed transactions that the ledger takes. `startSolana` funds the faucet and
 * creates the known mints before it returns, so payments work from the first job on.
 */
import { createHash } from 'node:crypto'

import {
  appendTransactionMessageInstructions,
  createKeyPairSignerFromPrivateKeyBytes,
  createTransactionMessage,
  getAddressDecoder,
  isAddress,
  lamports,
  pipe,
  setTransactionMessageFeePayerSigner,
  setTransactionMessageLifetimeUsingBlockhash,
  signTransactionMessageWithSigners,
  type Address,
  type Blockhash,
  type Instruction,
  type KeyPairSigner,
  type ReadonlyUint8Array,
} from '@solana/kit'
import { getTransferSolInstruction, SYSTEM_PROGRAM_ADDRESS } from '@solana-program/system'
import {
  getCreateAssociatedTokenIdempotentInstruction,
  getMintEncoder,
  getMintToCheckedInstruction,
  getSyncNativeInstruction,
  TOKEN_PROGRAM_ADDRESS,
} from '@solana-program/token'
import { parseUnits } from 'viem'

import type { Clock } from '#world/clock.ts'
import type { Call } from '#world/jsonRpc.ts'
import { readMint, TOKEN_2022 } from './accounts.ts'
import { tokenAccountOf, WRAPPED_SOL } from './addresses.ts'
import { createLedger, type SolanaLedger } from './ledger.ts'
import { encodeLookupTable, LOOKUP_TABLE_PROGRAM } from './lookupTables.ts'
import { MINTS } from './mints.ts'
import { readAccount, type Model } from './models.ts'
import { solanaMethods } from './rpc.ts'

export interface SolanaEngine {
  ledger: SolanaLedger
  methods: (call: Call) => Promise<unknown>
  /** Has endless SOL, and is the authority of every mint of `mints.ts`. */
  faucet: KeyPairSigner
  /** Sends a transaction that the faucet pays for. Rejects when it would fail. */
  send: (instructions: readonly Instruction[]) => Promise<string>
  /** A real payment, so that the receiver's history knows it. `token` is "SOL", a symbol of `mints.ts` or a mint. */
  pay: (to: Address, amount: string, token: string) => Promise<string>
  /** From now on this function answers for the program. */
  addModel: (program: Address, model: Model) => void
  /** The faucet is its authority unless another is named. */
  addMint: (address: Address, decimals: number, options?: { program?: Address; authority?: Address }) => void
  /** Gives the address of a table that transactions can use at once. */
  addLookupTable: (addresses: readonly Address[]) => Address
  /** Writes an account out of nothing, with its rent and `more` lamports. */
  setAccount: (address: Address, owner: Address, data: ReadonlyUint8Array, more?: bigint) => void
}

const NATIVE_LOADER = 'NativeLoader1111111111111111111111111111111' as Address

export async function startSolana(clock: Clock): Promise<SolanaEngine> {
  const ledger = createLedger(clock)
  const { svm } = ledger
  // SHA-256 gives exactly the 32 bytes that a private key needs. The text is fixed, so the faucet
  // has the same address in each run.
  const faucet = await createKeyPairSignerFromPrivateKeyBytes(createHash('sha256').update('faucet').digest())

  const setAccount: SolanaEngine['setAccount'] = (address, programAddress, data, more = 0n) => {
    const space = BigInt(data.length)
    // The rent follows from the data's length, and `more` comes on top, so an account with no data
    // can still hold a balance.
    const held = lamports(svm.minimumBalanceForRentExemption(space) + more)
    // Owned by the native loader means that the account is a program. `addModel` relies on this.
    const executable = programAddress === NATIVE_LOADER
    svm.setAccount({ address, data: new Uint8Array(data), executable, lamports: held, programAddress, space })
  }
  const addMint: SolanaEngine['addMint'] = (address, decimals, options = {}) => {
    // `payment` mints with the faucet's signature, so `pay` can't issue a token whose authority is
    // somebody else.
    const { program = TOKEN_PROGRAM_ADDRESS, authority: mintAuthority = faucet.address } = options
    const mint = { mintAuthority, supply: 0n, decimals, isInitialized: true, freezeAuthority: null }
    setAccount(address, program, getMintEncoder().encode(mint))
  }

  const send: SolanaEngine['send'] = async (instructions) => {
    const { blockhash, lastValidBlockHeight } = ledger.blockhash(true) // two equal payments are two transactions
    const lifetime = { blockhash: blockhash as Blockhash, lastValidBlockHeight: BigInt(lastValidBlockHeight) }
    // The faucet signs as fee payer. Any other signer has to be attached to the instructions,
    // since signatures are collected from the message itself.
    const transaction = await signTransactionMessageWithSigners(
      pipe(
        createTransactionMessage({ version: 'legacy' }),
        (message) => setTransactionMessageFeePayerSigner(faucet, message),
        (message) => setTransactionMessageLifetimeUsingBlockhash(lifetime, message),
        (message) => appendTransactionMessageInstructions(instructions, message),
      ),
    )
    // A transaction that would fail throws here with the ledger's reason, before `take` is
    // reached.
    const { failed } = ledger.attempt(transaction)
    if (failed) throw new Error(`Solana: the world's own transaction would fail: ${failed.text}`)
    return ledger.take(transaction)
  }

  const payment = (to: Address, amount: string, symbol: string): Instruction[] => {
    // One SOL is 10^9 lamports, so "1.5" becomes 1500000000.
    const sol = (destination: Address) =>
      getTransferSolInstruction({ source: faucet, destination, amount: parseUnits(amount, 9) })
    if (symbol === 'SOL') return [sol(to)]
    // A symbol that isn't in `MINTS` is tried as an address. That way mints that a feature added
    // itself can be paid out too.
    const mint = MINTS.find((one) => one.symbol === symbol)?.address ?? symbol
    const account = isAddress(mint) ? readAccount(svm, mint) : undefined
    // The decimals come from the account on the chain and not from the list. A mint may have 0 of
    // them, so the check below asks for undefined and not for a falsy value.
    const decimals = account && readMint(account)?.decimals
    if (!account || decimals === undefined) throw new Error(`Solana has no ${symbol} here`)
    const place = { owner: to, mint: account.address, tokenProgram: account.programAddress }
    const token = tokenAccountOf(to, place.mint, place.tokenProgram)
    // Creating the token account this way does nothing if it exists, so a second payment to the
    // same owner doesn't fail.
    const open = getCreateAssociatedTokenIdempotentInstruction({ payer: faucet, ata: token, ...place })
    // Wrapped SOL isn't minted: its token balance mirrors the account's lamports. The account is
    // opened, lamports are moved in, and the sync then raises the token amount, so this order has
    // to stay.
    if (mint === WRAPPED_SOL) return [open, sol(token), getSyncNativeInstruction({ account: token })]
    const minting = {
      mint: place.mint,
      token,
      mintAuthority: faucet,
      amount: parseUnits(amount, decimals),
      decimals,
    }
    // The checked form fails if the decimals differ from the mint's. The program is named because
    // the instruction is otherwise addressed to the older token program.
    return [open, getMintToCheckedInstruction(minting, { programAddress: place.tokenProgram })]
  }

  // 10^18 lamports are a billion SOL, from which the faucet pays fees, transfers and new token
  // accounts.
  setAccount(faucet.address, SYSTEM_PROGRAM_ADDRESS, new Uint8Array(), 10n ** 18n)
  addMint(WRAPPED_SOL, 9)
  for (const { address, decimals, program } of MINTS)
    addMint(address as Address, decimals, program === 'token' ? {} : { program: TOKEN_2022 })

  return {
    ledger,
    methods: solanaMethods(ledger),
    faucet,
    send,
    // `payment` throws for an unknown token. Inside an async function that becomes a rejected
    // promise.
    pay: async (to, amount, token) => send(payment(to, amount, token)),
    addModel: (program, model) => {
      // The model answers for the program, and the empty executable account makes the program
      // exist on the chain. Each needs the other.
      ledger.models.set(program, model)
      setAccount(program, NATIVE_LOADER, new Uint8Array())
    },
    addMint,
    addLookupTable: (addresses) => {
      const data = encodeLookupTable(addresses)
      // The address is a hash of the table's data, so equal data lands at the same address and no
      // key is needed.
      const address = getAddressDecoder().decode(createHash('sha256').update(data).digest())
      setAccount(address, LOOKUP_TABLE_PROGRAM, data)
      return address
    },
    setAccount,
  }
}
