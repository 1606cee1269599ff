import { activeChain } from '#chains/activeChain.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import type { SponsoredOp } from '#chains/sponsor/pendingGaslessOps.ts'
import { recoverPendingGasless } from '#chains/sponsor/recoverPendingGasless.ts'
import { type GaslessRequest, sendGaslessCalls } from '#chains/sponsor/sendGaslessCalls.ts'
import { REPUTATION_REGISTRY, WALLET_AGENT_ID } from '#config/deployment/agentIdentity.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type OnProgress, orThrow } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { listReceipts, markAnchored } from '#receipts/receiptStore.ts'

import { anchorCall, decodeNewFeedback } from './core/feedback.ts'
import { receiptCommitment } from './core/receiptCommitment.ts'
import { type EarlierAnchor, earlierAnchor, forgetAnchorTries, rememberTry } from './earlierAnchors.ts'
import { anchorT as t } from './texts.ts'

export type AnchorPayer = 'sponsored' | 'self'
export type Anchoring = Pick<GaslessRequest, 'account' | 'keyring'>

/** Decided, signed, and not anchored yet. */
export function isAnchorable({ decision, signer, anchor }: AgentReceipt): boolean {
  return decision.status !== 'proposed' && signer !== undefined && anchor === undefined
}

/** Gives the transaction's hash. A failure that may still land is "unsure": the next call looks it up before it sends. */
export function anchorReceipt(
  receipt: AgentReceipt,
  { account, keyring }: Anchoring,
  payer: AnchorPayer,
  options: { onProgress?: OnProgress; timeoutMs?: number } = {},
): Promise<Hex> {
  // One at a time over all tabs: the background pass of each would anchor the same receipts.
  return withLock('zelvar-anchor', async () => {
    if (!isAnchorable(receipt)) throw new UserError(t('notAnchorable'))
    if (receipt.signer?.address.toLowerCase() !== account.evmAddress.toLowerCase())
      throw new UserError(t('otherAccount'))
    if (WALLET_AGENT_ID === 0n) throw new UserError(t('noAgent'))
    const known = (await listReceipts()).find(({ id }) => id === receipt.id)?.anchor
    if (known) return known.txHash as Hex

    const chain = activeChain('monad')
    const client = account.evmAddress as Hex
    const call = { ...anchorCall(receipt), value: 0n }
    const earlier = await earlierAnchor(chain, receipt.id, client, call, payer)
    if (earlier.is === 'open') throw mayStillLand()
    const landed = earlier.is === 'withheld' ? await takeBack(earlier.op) : earlier
    const hash = landed.is === 'landed' ? landed.hash : await send()
    await writeDown(hash)
    return hash

    /** The account pays for using up the operation's place, so that the sponsor can't include it any more. */
    async function takeBack(op: SponsoredOp): Promise<EarlierAnchor> {
      const end = await recoverPendingGasless({ chain, account, keyring, op, onProgress: options.onProgress })
      if (!end) throw mayStillLand()
      return end.is === 'done' ? { is: 'landed', hash: end.hash as Hex } : { is: 'none' }
    }

    async function send(): Promise<Hex> {
      await forgetAnchorTries(receipt.id)
      const sending = { ...options, chain, account, keyring }
      const outcome =
        payer === 'sponsored'
          ? await sendGaslessCalls({ ...sending, calls: [call] })
          : await sendCall({
              ...sending,
              call,
              onProgress: (progress) => {
                const { step, hash: sent, waitUntil } = progress
                if (step === 'broadcasting' && sent) waitUntil?.(rememberTry(receipt.id, sent as Hex))
                options.onProgress?.(progress)
              },
            })
      return orThrow(outcome).hash as Hex
    }

    async function writeDown(txHash: Hex) {
      const commitment = receiptCommitment(receipt)
      // Without its event the anchor still stands: the transaction has gone through.
      const logs = await readReceipt(chain, txHash).then(
        (mined) => mined.receipt.logs,
        () => [],
      )
      const index = logs
        .map(decodeNewFeedback)
        .find((feedback) => feedback?.feedbackHash.toLowerCase() === commitment)?.feedbackIndex
      await markAnchored(receipt.id, {
        chainId: 'monad',
        registry: REPUTATION_REGISTRY,
        agentId: String(WALLET_AGENT_ID),
        client,
        txHash,
        ...(index !== undefined && { feedbackIndex: String(index) }),
        anchoredAt: Date.now(),
      })
      await forgetAnchorTries(receipt.id)
    }
  })
}

const mayStillLand = () => new UserError(t('earlierOpen'), { code: 'earlier-open' })
