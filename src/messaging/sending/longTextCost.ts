import { currentMaxFee } from '#chains/mail/monadChain.ts'
import { splitMailText } from '#messaging/core/splitMailText.ts'
import { mailCostWei, mailGasStatus } from '#messaging/identity/mailGas.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { threadsToWrite } from '#messaging/mailThreads.ts'

import { PART_BYTES } from './sealNextPart.ts'

/** A text of more parts is sent only after its cost was said. */
const FEW_PARTS = 5

export interface LongTextCost {
  readonly parts: number
  readonly costWei: bigint
  /** What the mail key has. */
  readonly gasWei: bigint
}

/** Undefined for a text that costs next to nothing. */
export async function longTextCost(
  mailer: Mailer,
  contactKey: string,
  text: string,
): Promise<LongTextCost | undefined> {
  const parts = splitMailText(text.trim(), false).chunks.length
  if (parts <= FEW_PARTS) return undefined
  const sessions = threadsToWrite(await mailer.stores.loadMailThreads(mailer.accountId), contactKey)
  const [{ gasWei }, fee] = await Promise.all([mailGasStatus(mailer), currentMaxFee()])
  const costWei = BigInt(parts) * mailCostWei(PART_BYTES * Math.max(1, sessions.length), fee)
  return { parts, costWei, gasWei }
}
