import { type SignedTransaction, broadcastAndFollow } from '#chains/broadcastAndFollow.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { parseSolanaMessage } from '#core/chains/solana/parseSolanaMessage.ts'
import { serializeSignedSolanaTx } from '#core/chains/solana/serializeSignedSolanaTx.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'

import { type BlockhashWindow, BLOCKHASH_LIFETIME_MS, lookUpWithin, windowOf } from './blockhashWindow.ts'
import { broadcastSolanaTx } from './broadcastSolanaTx.ts'
import { claimMessage } from './claimMessage.ts'
import { simulationFault } from './simulateSolanaMessage.ts'
import type { SolanaTxDraft } from './solanaTransfer.ts'

/** The fee payer's key, unless others have signed, too. */
export interface SolanaSigner {
  readonly address: string
  readonly sign: (message: Uint8Array) => Promise<Uint8Array>
}

export interface SolanaAccountPayer {
  readonly account: Pick<WalletAccount, 'id' | 'solanaAddress'>
  readonly keyring: Pick<KeyringCalls, 'signSolanaMessage'>
}

type Draft = Pick<SolanaTxDraft, 'messageBytes' | 'blockhash' | 'lastValidBlockHeight'>

type Source =
  /** Makes the message at the last moment, since it stays valid for about a minute only. */
  | { readonly build: () => Promise<Draft> }
  /** A finished message of a route, a launchpad or a site. */
  | { readonly message: Uint8Array }

export interface SolanaOptions {
  readonly chain: ChainDescriptor
  /** Runs in place of the plain simulation, right before signing, and throws to refuse. */
  readonly check?: (message: Uint8Array) => Promise<unknown>
  /** Puts the signature among those of the transaction's other signers. The first one names the transaction. */
  readonly cosigned?: (signature: Uint8Array) => readonly Uint8Array[]
  /** What the person confirmed: it is paid once, however often it is sent. */
  readonly intent?: object | undefined
  /** How long it is followed before it counts as unsure; long enough to expire by default. */
  readonly timeoutMs?: number | undefined
  readonly onProgress?: OnProgress | undefined
}

export type SendSolana = SolanaOptions & Source & (SolanaAccountPayer | { readonly signer: SolanaSigner })

/**
 * Solana has no nonce that keeps a retry apart from the first try, so a signed transaction is "unsent" only once it has
 * expired. Never throws.
 */
export function sendSolana(request: SendSolana): Promise<Outcome> {
  const { intent, timeoutMs, onProgress } = request
  return broadcastAndFollow({ intent, timeoutMs, onProgress, sign: (onSigning) => sign(request, onSigning) })
}

async function sign(request: SendSolana, onSigning: () => void): Promise<SignedTransaction> {
  const { chain, check, cosigned } = request
  const signer = signerOf(request)
  const { messageBytes, ...window } = await messageOf(request)
  const validUntilMs = Date.now() + BLOCKHASH_LIFETIME_MS
  if (check) await check(messageBytes)
  else {
    const fault = await simulationFault(chain, messageBytes, signer.address)
    if (fault) throw fault
  }
  onSigning()
  const signature = await signer.sign(messageBytes)
  const [first = signature, ...others] = cosigned?.(signature) ?? []
  const wire = serializeSignedSolanaTx(messageBytes, first, ...others)
  const hash = bytesToBase58(first)
  return {
    hash,
    validUntilMs,
    broadcast: () => broadcastSolanaTx(chain, wire),
    lookUp: lookUpWithin(chain, hash, { ...window, validUntilMs }),
  }
}

function signerOf(request: SendSolana): SolanaSigner {
  if ('signer' in request) return request.signer
  const { account, keyring } = request
  return { address: account.solanaAddress, sign: (message) => keyring.signSolanaMessage(account.id, message) }
}

const NEXT_BLOCK_MS = 500
const MOST_BUILDS = 40

async function messageOf(request: SendSolana): Promise<BlockhashWindow & { messageBytes: Uint8Array }> {
  if ('message' in request) {
    const { chain, message } = request
    return { messageBytes: message, ...(await windowOf(chain, parseSolanaMessage(message).recentBlockhash)) }
  }
  // Two equal payments that name the same block would be one transaction: the second waits for the next block.
  for (let builds = 0; builds < MOST_BUILDS; builds++) {
    const draft = await request.build()
    if (await claimMessage(draft.messageBytes)) return draft
    await pause(NEXT_BLOCK_MS)
  }
  throw new Error('Solana RPC gave no new blockhash')
}
