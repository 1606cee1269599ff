import {
  getBase58Encoder,
  getBase64Encoder,
  getTransactionDecoder,
  isAddress,
  type Address,
  type EncodedAccount,
  type Transaction,
} from '@solana/kit'

import { Refusal, type Call } from '#world/jsonRpc.ts'
import {
  decimalsOf,
  readMint,
  readToken,
  showAccount,
  TOKEN_PROGRAMS,
  tokenAmount,
  type View,
} from './accounts.ts'
import type { Tried } from './execute.ts'
import { showInnerCalls } from './innerInstructions.ts'
import type { Balances, Landed, SolanaLedger } from './ledger.ts'

const FINAL_SLOTS = 32
const CLOCK = 'SysvarC1ock11111111111111111111111111111111'

interface SendOptions {
  encoding?: string
  skipPreflight?: boolean
}

interface SimulateOptions {
  encoding?: string
  sigVerify?: boolean
  replaceRecentBlockhash?: boolean
  innerInstructions?: boolean
  accounts?: { addresses: string[]; encoding?: View['encoding'] }
}

interface Filter {
  dataSize?: number
  memcmp?: { offset: number; bytes: string; encoding?: string }
}

type Method = (...params: never[]) => unknown

/** The calls that a wallet makes of a Solana node, answered from the ledger. */
export function solanaMethods(ledger: SolanaLedger): (call: Call) => Promise<unknown> {
  const { svm } = ledger
  const inContext = (value: unknown) => ({ context: { apiVersion: '3.0.6', slot: ledger.slot() }, value })
  const account = (text: string): EncodedAccount | undefined => {
    if (text === CLOCK) ledger.keepTime()
    const found = svm.getAccount(address(text))
    return found.exists && (found.lamports > 0n || found.data.length > 0) ? found : undefined
  }
  const show = (text: string, view: View = {}) => {
    const found = account(text)
    return found ? showAccount(svm, found, view) : null
  }
  const tokenAccounts = (owner: string, { programId, mint }: { programId?: string; mint?: string }) =>
    (programId === undefined ? TOKEN_PROGRAMS : [address(programId)])
      .flatMap((program) => svm.getProgramAccounts(program))
      .filter((one) => {
        const token = readToken(one)
        return token !== undefined && token.owner === owner && (mint === undefined || token.mint === mint)
      })

  const methods: Record<string, Method> = {
    getHealth: () => 'ok',
    getVersion: () => ({ 'feature-set': 3_604_001_754, 'solana-core': '3.0.6' }),
    getGenesisHash: () => '5eykt4UsFv8P8NJdTREpY1vzqKqZKvdpKuc147dw2N9d',
    getSlot: () => ledger.slot(),
    getBlockHeight: () => ledger.height(),
    getEpochInfo: () => ({
      absoluteSlot: ledger.slot(),
      blockHeight: ledger.height(),
      epoch: Math.floor(ledger.slot() / 432_000),
      slotIndex: ledger.slot() % 432_000,
      slotsInEpoch: 432_000,
    }),
    getLatestBlockhash: () => inContext(ledger.blockhash()),
    isBlockhashValid: (blockhash: string) => inContext(ledger.isValid(blockhash)),
    getMinimumBalanceForRentExemption: (size: number) =>
      Number(svm.minimumBalanceForRentExemption(BigInt(size))),
    getFeeForMessage: (message: string) => inContext(5_000 * (Buffer.from(message, 'base64')[0] ?? 1)),
    getRecentPrioritizationFees: () => [{ slot: ledger.slot(), prioritizationFee: 0 }],

    getBalance: (owner: string) => inContext(Number(svm.getBalance(address(owner)) ?? 0n)),
    getAccountInfo: (text: string, view?: View) => inContext(show(text, view)),
    getMultipleAccounts: (texts: string[], view?: View) => {
      if (texts.length > 100) throw new Refusal(-32602, 'Too many inputs provided; max 100')
      return inContext(texts.map((text) => show(text, view)))
    },
    getProgramAccounts: (program: string, options: View & { filters?: Filter[] } = {}) =>
      svm
        .getProgramAccounts(address(program))
        .filter((one) => (options.filters ?? []).every((filter) => fits(one, filter)))
        .map((one) => ({ pubkey: one.address, account: showAccount(svm, one, options) })),
    getTokenAccountsByOwner: (
      owner: string,
      which: { programId?: string; mint?: string },
      view: View = {},
    ) => {
      address(owner)
      return inContext(
        tokenAccounts(owner, which).map((one) => ({
          pubkey: one.address,
          account: showAccount(svm, one, view),
        })),
      )
    },
    getTokenAccountBalance: (text: string) => {
      const found = account(text)
      const token = found && readToken(found)
      if (!token) throw new Refusal(-32602, 'Invalid param: could not find account')
      return inContext(tokenAmount(token.amount, decimalsOf(svm, token.mint)))
    },
    getTokenSupply: (text: string) => {
      const found = account(text)
      const mint = found && readMint(found)
      if (!mint) throw new Refusal(-32602, 'Invalid param: could not find mint')
      return inContext(tokenAmount(mint.supply, mint.decimals))
    },
    // Collectibles are served by the nodes that index them. Nobody has made one here.
    getAssetsByOwner: () => ({ total: 0, limit: 200, page: 1, items: [] }),

    sendTransaction: async (text: string, options: SendOptions = {}) => {
      const transaction = decode(text, options.encoding)
      if (!options.skipPreflight) {
        if (!(await ledger.verify(transaction)))
          throw new Refusal(-32003, 'Transaction signature verification failure')
        const tried = ledger.attempt(transaction)
        if (tried.failed)
          throw new Refusal(-32002, `Transaction simulation failed: ${tried.failed.text}`, outcome(tried))
      }
      return ledger.take(transaction)
    },
    simulateTransaction: async (text: string, options: SimulateOptions = {}) => {
      const transaction = decode(text, options.encoding)
      if (options.sigVerify && !(await ledger.verify(transaction)))
        throw new Refusal(-32003, 'Transaction signature verification failure')
      const anyBlockhash = options.replaceRecentBlockhash ?? false
      const tried = ledger.attempt(transaction, { anyBlockhash })
      const { addresses = [], encoding = 'base64' } = options.accounts ?? {}
      const after = (wanted: string) => {
        const touched = tried.after.find((one) => one.address === wanted)
        return touched ? showAccount(svm, touched, { encoding }) : show(wanted, { encoding })
      }
      return inContext({
        ...outcome(tried),
        innerInstructions: options.innerInstructions ? showInnerCalls(tried.inner) : null,
        accounts: options.accounts ? addresses.map((one) => (tried.failed ? null : after(one))) : null,
        ...(anyBlockhash ? { replacementBlockhash: ledger.blockhash() } : {}),
      })
    },
    getSignatureStatuses: (signatures: string[]) =>
      inContext(signatures.map((signature) => status(ledger, signature))),
    // Without instructions, which nobody reads yet.
    getTransaction: (signature: string) => {
      const found = ledger.landed.find((one) => one.signature === signature)
      if (!found) return null
      const { own, writable, readonly } = found.keys
      const told = (balances: readonly Balances[]) => ({
        lamports: balances.map(({ lamports }) => lamports),
        tokens: balances.flatMap(({ token }, accountIndex) =>
          token
            ? {
                accountIndex,
                mint: token.mint,
                owner: token.owner,
                uiTokenAmount: tokenAmount(token.amount, decimalsOf(svm, address(token.mint))),
              }
            : [],
        ),
      })
      const [before, after] = [told(found.before), told(found.after)]
      return {
        slot: found.slot,
        blockTime: Math.floor(found.blockTimeMs / 1_000),
        meta: {
          err: found.failed?.value ?? null,
          fee: found.fee,
          preBalances: before.lamports,
          postBalances: after.lamports,
          preTokenBalances: before.tokens,
          postTokenBalances: after.tokens,
          loadedAddresses: { writable, readonly },
        },
        transaction: { signatures: [signature], message: { accountKeys: own } },
      }
    },
    getSignaturesForAddress: (
      text: string,
      { limit = 1_000, before, until }: { limit?: number; before?: string; until?: string } = {},
    ) => {
      address(text)
      const from = before === undefined ? 0 : ledger.landed.findIndex((one) => one.signature === before) + 1
      const end = until === undefined ? -1 : ledger.landed.findIndex((one) => one.signature === until)
      return ledger.landed
        .slice(from, end < 0 ? undefined : end)
        .filter(({ accounts }) => accounts.includes(text))
        .slice(0, limit)
        .map((one) => ({
          signature: one.signature,
          slot: one.slot,
          blockTime: Math.floor(one.blockTimeMs / 1_000),
          err: one.failed?.value ?? null,
          memo: null,
          confirmationStatus: finality(ledger, one),
        }))
    },
  }

  return async ({ method, params }) => {
    const found = methods[method]
    if (!found) throw new Refusal(-32601, 'Method not found')
    return found(...(params as never[]))
  }
}

function address(text: unknown): Address {
  if (typeof text === 'string' && isAddress(text)) return text
  throw new Refusal(-32602, 'Invalid param: Invalid')
}

function decode(text: string, encoding = 'base58'): Transaction {
  try {
    const bytes = encoding === 'base64' ? getBase64Encoder().encode(text) : getBase58Encoder().encode(text)
    return getTransactionDecoder().decode(bytes)
  } catch {
    throw new Refusal(
      -32602,
      'failed to deserialize solana_transaction::versioned::VersionedTransaction: io error',
    )
  }
}

function outcome({ failed, logs, units }: Tried): object {
  return {
    accounts: null,
    err: failed?.value ?? null,
    innerInstructions: null,
    logs,
    returnData: null,
    unitsConsumed: units,
  }
}

function status(ledger: SolanaLedger, signature: string): object | null {
  const one = ledger.landed.find((entry) => entry.signature === signature)
  if (!one) return null
  const err = one.failed?.value ?? null
  const confirmationStatus = finality(ledger, one)
  return {
    slot: one.slot,
    confirmations: confirmationStatus === 'finalized' ? null : ledger.slot() - one.slot,
    err,
    status: err === null ? { Ok: null } : { Err: err },
    confirmationStatus,
  }
}

const finality = (ledger: SolanaLedger, { slot }: Landed) =>
  ledger.slot() - slot > FINAL_SLOTS ? 'finalized' : 'confirmed'

function fits({ data }: EncodedAccount, { dataSize, memcmp }: Filter): boolean {
  if (dataSize !== undefined && data.length !== dataSize) return false
  if (!memcmp) return true
  const wanted =
    memcmp.encoding === 'base64'
      ? getBase64Encoder().encode(memcmp.bytes)
      : getBase58Encoder().encode(memcmp.bytes)
  return wanted.every((byte, index) => data[memcmp.offset + index] === byte)
}
