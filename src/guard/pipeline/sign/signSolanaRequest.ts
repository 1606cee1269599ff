import { clipText } from '#guard/core/clipText.ts'
import { isSolanaTxShaped } from '#guard/core/messageBytes.ts'
import { t } from '#guard/pipeline/texts.ts'
import { type SiteRequest, solanaTransactionsOf } from '#guard/requests/siteRequest.ts'
import { activeSolanaChain } from '#guard/solana/activeSolanaChain.ts'
import { guardError } from '#guard/solana/core/sentences.ts'
import {
  dependsOnEarlier,
  readSiteTransaction,
  signerSlotIndex,
} from '#guard/solana/preview/siteTransactions.ts'
import {
  type PreviewItem,
  type SolanaInspection,
  inspectionLines,
} from '#guard/solana/preview/solanaInspection.ts'
import { guardOptionsFromPreview, verifyAgainstPreview } from '#guard/solana/preview/verifyAgainstPreview.ts'
import { signGuardedSolanaTx } from '#guard/solana/signGuardedSolanaTx.ts'
import { attempt } from '#lib/attempt.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { decodeBase64Loose } from '#lib/encoding/decodeBase64Loose.ts'
import { UserError } from '#lib/UserError.ts'

import type { SiteSigner } from './signDappRequest.ts'

const SIGNATURE_BYTES = 64
/** After this the site gets the signature and follows the transaction itself. */
const FOLLOW_MS = 30_000

export async function signSolanaRequest(
  request: SiteRequest,
  preview: SolanaInspection | undefined,
  signer: SiteSigner,
): Promise<unknown> {
  const { method } = request
  if (method === 'solana_signMessage') return signMessage(request.params[0], signer)
  // A preview without problems has read every one of them as text.
  const transactions = solanaTransactionsOf(request) as readonly string[] | undefined
  if (!transactions)
    throw new UserError(t('refuse.unsupported', { method: clipText(method.replace('solana_', '')) }))
  const items = approvedSolanaItems(preview)
  if (method === 'solana_signAndSendTransaction') return signAndSend(transactions[0] ?? '', items[0], signer)
  const signed = await signAll(transactions, items, signer)
  return method === 'solana_signAllTransactions' ? signed : signed[0]
}

async function signMessage(base64: unknown, { account, keyring }: SiteSigner) {
  const bytes = typeof base64 === 'string' ? attempt(() => decodeBase64Loose(base64)) : undefined
  if (!bytes) throw new UserError(t('refuse.notText'))
  if (isSolanaTxShaped(bytes)) throw new UserError(t('refuse.txAsMessage'))
  const signature = bytesToBase64(await keyring.signSolanaMessage(account.id, bytes))
  return { signature, publicKey: account.solanaAddress }
}

function approvedSolanaItems(preview: SolanaInspection | undefined): readonly PreviewItem[] {
  const [problem] = inspectionLines(preview)
  if (problem) throw new UserError(problem)
  return preview && 'items' in preview ? preview.items : []
}

async function signAndSend(transaction: string, item: PreviewItem | undefined, signer: SiteSigner) {
  const publicKey = signer.account.solanaAddress
  if (item?.owner !== publicKey) throw guardError('preview.otherAccount')
  const outcome = await signGuardedSolanaTx({
    ...signer,
    chain: activeSolanaChain(),
    transaction,
    guard: guardOptionsFromPreview(publicKey, item),
    timeoutMs: FOLLOW_MS,
  })
  if (outcome.is === 'unsent' || outcome.is === 'reverted') throw outcome.error
  return { signature: outcome.hash, publicKey }
}

/** Every transaction is verified before the first is signed. */
async function signAll(transactions: readonly string[], items: readonly PreviewItem[], signer: SiteSigner) {
  const { id, solanaAddress: owner } = signer.account
  const prepared = []
  for (const [at, transaction] of transactions.entries()) {
    try {
      prepared.push(await prepareSolanaSignature(transaction, owner, items[at]))
    } catch (error) {
      throw dependsOnEarlier(transactions, at, owner) ? guardError('dependentBatch') : error
    }
  }
  const signed = []
  for (const { wire, message, offset } of prepared) {
    const signature = await signer.keyring.signSolanaMessage(id, message)
    wire.set(signature, offset)
    signed.push({ transaction: bytesToBase64(wire), signature: bytesToBase64(signature) })
  }
  return signed
}

async function prepareSolanaSignature(transaction: string, owner: string, item: PreviewItem | undefined) {
  const { sigCount, message } = readSiteTransaction(transaction)
  const slot = signerSlotIndex(message, owner, sigCount)
  await verifyAgainstPreview(message, owner, item)
  const wire = decodeBase64Loose(transaction)
  return { wire, message, offset: wire.length - message.length - (sigCount - slot) * SIGNATURE_BYTES }
}
