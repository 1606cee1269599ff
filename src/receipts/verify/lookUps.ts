// What the networks say about a receipt. It may come from a stranger: nothing in it is trusted to be of its type.

import { TransactionNotFoundError, TransactionReceiptNotFoundError } from 'viem'
import { getTransaction } from 'viem/actions'

import { isCausedBy } from '#chains/errorTexts.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { type Mined, readReceipt } from '#chains/evm/readReceipt.ts'
import { readSignature } from '#chains/solana/solanaSignature.ts'
import { type ChainDescriptor, chainById } from '#core/chains/chains.ts'
import { isSecureUrl } from '#core/chains/secureUrl.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import type { Answer } from '#lib/answer.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { type AnchorCheck, verifyAnchorFeedback } from '#receipts/anchor/verifyAnchorFeedback.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { type AgentRegistration, readAgentIdentity } from '#receipts/identity/readAgentIdentity.ts'

import { isPaymentOf } from './isPaymentOf.ts'
import { verifyT as t } from './texts.ts'

const SOLANA_SIGNATURE = /^[1-9A-HJ-NP-Za-km-z]{64,90}$/

export interface FoundTransaction {
  readonly chainName: string
  readonly isThere: boolean
  readonly hadEffect: boolean
  /** Whether it is the payment that the receipt proposes. */
  readonly isProposed: Answer
  /** Only of one that is there. */
  readonly link?: string | undefined
}

/** Whether the network knows the transaction that the receipt names, and it is what the signer says. */
export async function lookUpTransaction(
  receipt: AgentReceipt,
  signer: string | undefined,
): Promise<FoundTransaction> {
  const { chainId, hash } = asRecord(receipt.execution)
  const chain = chainById(asText(chainId))
  if (!chain) throw new UserError(t('verify.err.unknownChain', { chain: asText(chainId) || '—' }))
  if (chain.rpcs.length === 0) throw new UserError(t('verify.err.noRpc'))
  const isThere = await isOnChain(chain, asText(hash))
  const link = transactionPage(chain.id, asText(hash))
  const mined = isThere && isHex(hash, 32) ? await readMined(chain, hash) : undefined
  return {
    chainName: chain.name,
    isThere,
    hadEffect: mined?.hadEffect !== false,
    isProposed: mined && signer ? await isPaymentOf(receipt, signer, chain, mined) : 'unknown',
    link: isThere && isSecureUrl(link) ? link : undefined,
  }
}

/** Nothing while it waits for a block. */
const readMined = (chain: ChainDescriptor, hash: Hex): Promise<Mined | undefined> =>
  readReceipt(chain, hash).catch((error: unknown) => {
    if (isCausedBy(error, TransactionReceiptNotFoundError)) return undefined
    throw error
  })

async function isOnChain(chain: ChainDescriptor, hash: string): Promise<boolean> {
  if (chain.kind === 'solana') {
    if (!SOLANA_SIGNATURE.test(hash)) return false
    const state = await readSignature(chain, hash, { searchTransactionHistory: true })
    return state.is !== 'open' || state.isSeen === true
  }
  if (!isHex(hash, 32)) return false
  try {
    await getTransaction(evmClient(chain), { hash })
    return true
  } catch (error) {
    if (isCausedBy(error, TransactionNotFoundError)) return false
    throw error
  }
}

/** Whether the anchor's transaction says what the receipt says. */
export async function lookUpAnchor(receipt: AgentReceipt): Promise<AnchorCheck> {
  const hash = asRecord(receipt.anchor)['txHash']
  if (!isHex(hash, 32)) throw new UserError(t('verify.err.badAnchorHash'))
  try {
    const { receipt: mined, hadEffect } = await readReceipt(monad(), hash)
    return hadEffect
      ? verifyAnchorFeedback(receipt, mined.logs)
      : { ok: false, reason: t('verify.anchor.reverted') }
  } catch (error) {
    if (!isCausedBy(error, TransactionReceiptNotFoundError)) throw error
    return { ok: false, reason: t('verify.anchor.notOnMonad') }
  }
}

export interface AnchorAgent extends AgentRegistration {
  /** Whether the agent's pinned manual is the receipt's; undefined when none is pinned. */
  readonly manualMatches: boolean | undefined
}

export async function lookUpAgent({ anchor, agent }: AgentReceipt): Promise<AnchorAgent> {
  const id = asText(asRecord(anchor)['agentId'])
  if (!/^\d{1,78}$/.test(id)) throw new UserError(t('verify.err.badAgent'))
  const found = await readAgentIdentity(monad(), BigInt(id))
  const manualMatches = found.pinned === null ? undefined : found.pinned === agent.manualHash.toLowerCase()
  return { ...found, manualMatches }
}

function monad(): ChainDescriptor {
  const chain = chainById('monad')
  if (!chain) throw new UserError(t('verify.err.noMonad'))
  return chain
}
