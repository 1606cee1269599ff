import type { ChainDescriptor } from '#core/chains/chains.ts'
import { serializeSignedSolanaTx } from '#core/chains/solana/serializeSignedSolanaTx.ts'
import { UnconfirmedBroadcastError, withFate } from '#chains/errors.ts'
import { errorFirstLine } from '#chains/errorTexts.ts'
import { payOnce } from '#chains/payOnce.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { pause } from '#lib/pause.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { broadcastSolanaTx } from './broadcastSolanaTx.ts'
import { claimMessage } from './claimMessage.ts'
import { simulationFault } from './simulateSolanaMessage.ts'
import { solanaRpc } from './solanaRpc.ts'
import { FAILED_ON_CHAIN, POLL_MS, type SignatureState, readSignature } from './solanaSignature.ts'
import type { SolanaTxDraft } from './solanaTransfer.ts'

export interface SendSolana {
  readonly chain: ChainDescriptor
  readonly account: Pick<WalletAccount, 'id' | 'solanaAddress'>
  /** Makes the transaction at the last moment, since it stays valid for about a minute only. */
  readonly build: () => Promise<Pick<SolanaTxDraft, 'messageBytes' | 'lastValidBlockHeight'>>
  readonly keyring: Pick<KeyringCalls, 'signSolanaMessage'>
  /** What the user confirmed, such as the plan on screen: it is paid once, however often it is sent. */
  readonly intent?: object
  /** How long a broadcast transaction is waited for before it counts as unsure; long enough to expire by default. */
  readonly timeoutMs?: number
  /** From "broadcasting" on with the signature, which names the transaction. */
  readonly onStep?: (step: SolanaStep, signature?: string) => void
}

export type SolanaStep = 'preparing' | 'signing' | 'broadcasting' | 'waiting'

/** As on EVM networks: what is not "done" has an error to throw to the screen. */
export type SolanaOutcome =
  | { readonly is: 'done'; readonly hash: string }
  /** Surely not sent, or expired before any block took it. */
  | { readonly is: 'unsent'; readonly error: Error }
  /** In a block without effect: only the fee is gone. */
  | { readonly is: 'reverted'; readonly hash: string; readonly error: Error }
  /** It may have landed. Whoever gets this sends nothing again, but can ask `lookAtSolanaTx`. */
  | {
      readonly is: 'unsure'
      readonly hash: string
      readonly lastValidBlockHeight: number
      readonly error: Error
    }

/** The one pipeline of a Solana transaction: built, signed, broadcast once and followed. Never throws. */
export function sendSolana(request: SendSolana): Promise<SolanaOutcome> {
  return payOnce(request.intent, () => run(request))
}

async function run(request: SendSolana): Promise<SolanaOutcome> {
  let signed: Signed
  try {
    signed = await sign(request)
  } catch (error) {
    return { is: 'unsent', error: withFate(error, 'unsent') }
  }
  return land(request, signed)
}

interface Signed {
  /** As it is sent, in base64. */
  readonly transaction: string
  readonly hash: string
  readonly lastValidBlockHeight: number
}

async function sign(request: SendSolana): Promise<Signed> {
  const { chain, account, keyring } = request
  report(request, 'preparing')
  const { messageBytes, lastValidBlockHeight } = await buildUnlikeOthers(request)
  // What the network would refuse is never signed: once it is, only its expiry proves that it can't land.
  const fault = await simulationFault(chain, messageBytes, account.solanaAddress)
  if (fault) throw fault
  report(request, 'signing')
  const signature = await keyring.signSolanaMessage(account.id, messageBytes)
  const transaction = serializeSignedSolanaTx(messageBytes, signature)
  return { transaction, hash: bytesToBase58(signature), lastValidBlockHeight }
}

const NEXT_BLOCK_MS = 500
const MOST_BUILDS = 40

/** An equal payment of the same moment makes it wait for the next block, which tells the two apart. */
async function buildUnlikeOthers({ build }: SendSolana): ReturnType<SendSolana['build']> {
  for (let builds = 0; builds < MOST_BUILDS; builds++) {
    const draft = await build()
    if (await claimMessage(draft.messageBytes)) return draft
    await pause(NEXT_BLOCK_MS)
  }
  throw new Error('Solana RPC gave no new blockhash')
}

/** Blocks stop taking a transaction after a minute or so. By then the network knows, unless it doesn't answer. */
const GIVE_UP_MS = 150_000

/**
 * Offers the transaction until a node takes it, and follows it. A refusal alone doesn't say that it was not sent: browsers
 * repeat a request whose connection broke, and it may answer the repetition only.
 */
async function land(
  request: SendSolana,
  { transaction, hash, lastValidBlockHeight }: Signed,
): Promise<SolanaOutcome> {
  const { chain, timeoutMs = GIVE_UP_MS } = request
  const end = Date.now() + timeoutMs
  let trouble = ''
  const offer = () =>
    withTimeout(
      broadcastSolanaTx(chain, transaction).then(
        () => true,
        (error: unknown) => {
          trouble = errorFirstLine(error)
          return false
        },
      ),
      end - Date.now(),
      false,
    )
  report(request, 'broadcasting', hash)
  let isTaken = await offer()
  report(request, 'waiting', hash)
  for (;;) {
    try {
      const state = await lookAtSolanaTx(chain, hash, lastValidBlockHeight)
      if (state === 'expired') {
        const why = trouble && ` (${trouble})`
        return { is: 'unsent', error: withFate(`TransactionExpired${why}`, 'unsent') }
      }
      if (state.is === 'confirmed') return { is: 'done', hash }
      if (state.is === 'failed')
        return { is: 'reverted', hash, error: withFate(FAILED_ON_CHAIN + state.error, 'reverted') }
    } catch (error) {
      trouble = errorFirstLine(error)
    }
    if (Date.now() >= end) break
    await pause(POLL_MS)
    // It lands once, however often it is offered.
    isTaken ||= await offer()
  }
  const error = new UnconfirmedBroadcastError(hash, trouble.slice(0, 120))
  return { is: 'unsure', hash, lastValidBlockHeight, error }
}

/** "expired" is said only by a node that is past the last block that could take the transaction, and doesn't know it. */
export async function lookAtSolanaTx(
  chain: ChainDescriptor,
  hash: string,
  lastValidBlockHeight: number,
): Promise<SignatureState | 'expired'> {
  const state = await readSignature(chain, hash)
  if (state.is !== 'open' || state.unknownAtSlot === undefined) return state
  const epoch = await solanaRpc(chain.rpcs, 'getEpochInfo', [{ commitment: 'finalized' }])
  const { blockHeight = 0, absoluteSlot = Infinity } = epoch as {
    blockHeight?: number
    absoluteSlot?: number
  }
  if (blockHeight <= lastValidBlockHeight) return state
  const last = await readSignature(chain, hash, { searchTransactionHistory: true })
  return last.is === 'open' && (last.unknownAtSlot ?? 0) >= absoluteSlot ? 'expired' : last
}

/** A screen that breaks must not turn a payment on its way into a failed one. */
function report({ onStep }: SendSolana, step: SolanaStep, signature?: string): void {
  try {
    onStep?.(step, signature)
  } catch (error) {
    console.error(error)
  }
}
