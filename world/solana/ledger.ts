import { randomBytes } from 'node:crypto'

import {
  getBase58Decoder,
  getCompiledTransactionMessageDecoder,
  getPublicKeyFromAddress,
  verifySignature,
  type Address,
  type EncodedAccount,
  type Transaction,
} from '@solana/kit'
import { Clock as SlotClock, FailedTransactionMetadata, LiteSVM } from 'litesvm'

import type { Clock } from '#world/clock.ts'
import { reason, reasonOf, type Reason } from './reason.ts'

const SLOT_MS = 400
/** A transaction is too old this many blocks after the one that it names. */
const LIFETIME = 150
/** Some slots have no block. */
const SKIPPED = 21_800_000

export interface Landed {
  signature: string
  slot: number
  blockTimeMs: number
  failed: Reason | undefined
  accounts: readonly string[]
}

export interface Tried {
  failed: Reason | undefined
  logs: readonly string[]
  units: number
  /** What the accounts that it touched would be. */
  after: readonly EncodedAccount[]
}

export interface SolanaLedger {
  svm: LiteSVM
  slot: () => number
  height: () => number
  /** A blockhash that transactions can name for the next minute. */
  blockhash: (fresh?: boolean) => { blockhash: string; lastValidBlockHeight: number }
  isValid: (blockhash: string) => boolean
  verify: (transaction: Transaction) => Promise<boolean>
  /** Runs a transaction without keeping what it did. */
  attempt: (transaction: Transaction, options?: { anyBlockhash: boolean }) => Tried
  /** Takes a transaction, which lands at once or, while no blocks are made, with the next one. Gives its signature. */
  take: (transaction: Transaction) => string
  landed: readonly Landed[]
  mining: (on: boolean) => void
  /** Makes blocks: what waits lands in the first. */
  mine: (blocks: number) => void
}

/** Solana in this process: a real runtime, with slots, blockhashes and a history around it. */
export function createLedger(clock: Clock): SolanaLedger {
  // Signatures and blockhashes are checked here, because nodes also run unsigned transactions and any blockhash on request.
  const svm = new LiteSVM().withSigverify(false).withBlockhashCheck(false)
  const issued = new Map<string, number>()
  const landed: Landed[] = []
  const signatures = new Set<string>()
  const waiting: Transaction[] = []
  let paused = false
  let mined = 0
  let latest = { blockhash: '', slot: -1 }

  const slot = () => Math.floor(clock.now() / SLOT_MS) + mined
  const height = () => slot() - SKIPPED
  const isValid = (blockhash: string) => slot() - (issued.get(blockhash) ?? -Infinity) <= LIFETIME

  const keepTime = () => {
    const seconds = BigInt(Math.floor(clock.now() / 1_000))
    svm.setClock(new SlotClock(BigInt(slot()), seconds, 800n, 801n, seconds))
  }

  const attempt: SolanaLedger['attempt'] = (transaction, { anyBlockhash } = { anyBlockhash: false }) => {
    const { lifetimeToken } = getCompiledTransactionMessageDecoder().decode(transaction.messageBytes)
    const refused = (name: string): Tried => ({ failed: reason(name), logs: [], units: 0, after: [] })
    if (!anyBlockhash && signatures.has(signatureOf(transaction))) return refused('AlreadyProcessed')
    if (!anyBlockhash && !isValid(lifetimeToken)) return refused('BlockhashNotFound')
    keepTime()
    const result = svm.simulateTransaction(transaction)
    const meta = result.meta()
    const bad = result instanceof FailedTransactionMetadata
    return {
      failed: bad ? reasonOf(result) : undefined,
      logs: meta.logs(),
      units: Number(meta.computeUnitsConsumed()),
      after: bad ? [] : result.postAccounts(),
    }
  }

  const land = (transaction: Transaction) => {
    const signature = signatureOf(transaction)
    const message = getCompiledTransactionMessageDecoder().decode(transaction.messageBytes)
    // Leaders drop what is too old or already there without a word.
    if (signatures.has(signature) || !isValid(message.lifetimeToken)) return
    keepTime()
    const result = svm.sendTransaction(transaction)
    const failed = result instanceof FailedTransactionMetadata ? reasonOf(result) : undefined
    // What can't pay its fee never gets into a block.
    if (typeof failed?.value === 'string') return
    signatures.add(signature)
    landed.unshift({
      signature,
      slot: slot(),
      blockTimeMs: clock.now(),
      failed,
      accounts: message.staticAccounts,
    })
  }

  return {
    svm,
    slot,
    height,
    blockhash: (fresh = false) => {
      if (fresh || latest.slot !== slot()) {
        latest = { blockhash: getBase58Decoder().decode(randomBytes(32)), slot: slot() }
        issued.set(latest.blockhash, latest.slot)
      }
      return { blockhash: latest.blockhash, lastValidBlockHeight: height() + LIFETIME }
    },
    isValid,
    verify: async ({ signatures: signed, messageBytes }) => {
      const checks = Object.entries(signed).map(
        async ([signer, signature]) =>
          signature !== null &&
          verifySignature(await getPublicKeyFromAddress(signer as Address), signature, messageBytes),
      )
      return (await Promise.all(checks)).every(Boolean)
    },
    attempt,
    take: (transaction) => {
      if (paused) waiting.push(transaction)
      else land(transaction)
      return signatureOf(transaction)
    },
    landed,
    mining: (on) => {
      paused = !on
      if (on) for (const transaction of waiting.splice(0)) land(transaction)
    },
    mine: (blocks) => {
      for (const transaction of waiting.splice(0)) land(transaction)
      mined += blocks
    },
  }
}

/** A transaction is known by its first signature; one that was only drafted has none. */
function signatureOf({ signatures }: Transaction): string {
  const first = Object.values(signatures)[0]
  return first ? getBase58Decoder().decode(first) : ''
}
