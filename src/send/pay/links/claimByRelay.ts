import { isAddressEqual, isHash, parseEventLogs } from 'viem'
import { getBlockNumber } from 'viem/actions'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import { readLogs } from '#chains/evm/readLogs.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import { sponsorPostAgain } from '#chains/sponsor/sponsorPost.ts'
import { asText } from '#lib/asValue.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type Done, type OnProgress, type Unsent, report, unsent } from '#lib/outcome.ts'
import { pollUntil } from '#lib/poll.ts'
import { UserError } from '#lib/UserError.ts'

import { CLAIMED_EVENT, claimKeyOf, escrowAddress, signClaim } from './escrow.ts'
import { linkT as t } from './texts.ts'

export interface Claim {
  readonly secret: Hex
  /** Checksummed. */
  readonly to: Hex
  readonly timeoutMs?: number
  readonly onProgress?: OnProgress | undefined
}

/** The relay may have got the claim all the same, and deliver it later: `look` finds that delivery. */
export interface Undelivered extends Unsent {
  readonly look: () => Promise<Hex | undefined>
}

/** Time for a delivery whose answer was lost. Even a refusal may answer the browser's repetition of the request. */
const UNNAMED_TIMEOUT_MS = 3000

/**
 * Needs no account and no key ring. The escrow's event decides whether the claim arrived, whatever the relay says. The
 * escrow pays a link once, so a failure can be tried again.
 */
export async function claimByRelay({
  secret,
  to,
  timeoutMs = 30_000,
  onProgress,
}: Claim): Promise<Done | Undelivered> {
  report(onProgress, { doing: t('step.signingClaim') })
  const claimKey = claimKeyOf(secret)
  const signature = signClaim(secret, to)
  const fromBlock = await getBlockNumber(monadPublicClient(), { cacheTime: 0 }).catch(() => undefined)
  report(onProgress, { doing: t('step.askingRelay') })
  const request = { kind: 'claim', claimKey, to, signature }
  const { ok, body, failure } = await sponsorPostAgain('/paylink', request)

  const txHash = asText(body['txHash'])
  const reported = ok && body['status'] === 'success' && isHash(txHash) ? txHash : undefined
  const look = () => findDelivery({ claimKey, to }, reported, fromBlock)
  const waitMs = reported ? timeoutMs : Math.min(timeoutMs, UNNAMED_TIMEOUT_MS)
  const hash = await pollUntil(look, { everyMs: 500, timeoutMs: waitMs })
  if (hash) return { is: 'done', hash }
  const cause = failure ?? new UserError(t('err.notSeen'))
  const error = new UserError(t('err.undelivered', { error: humanizeError(cause) }), { cause })
  return { ...unsent(error), look: () => look().catch(() => undefined) }
}

async function findDelivery(
  args: { claimKey: Hex; to: Hex },
  reported: Hex | undefined,
  fromBlock: bigint | undefined,
): Promise<Hex | undefined> {
  const address = escrowAddress()
  const mined = reported && (await readReceipt(monad(), reported).catch(() => undefined))
  const inReceipt = parseEventLogs({ abi: [CLAIMED_EVENT], args, logs: mined?.receipt.logs ?? [] })
  if (inReceipt.some((log) => isAddressEqual(log.address, address))) return reported
  if (fromBlock === undefined) return undefined
  const [log] = await readLogs(monad(), { address, event: CLAIMED_EVENT, args, fromBlock, limit: 1 })
  return log?.transactionHash
}
