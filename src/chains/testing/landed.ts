import { type Outcome, orThrow } from '#lib/outcome.ts'
import type { JobOutcome } from '#lib/runJob.ts'

/** The payment once a block has it. Where blocks are slow it ends as "on its way", and the world's block is there already. */
export async function landed(outcome: Outcome | JobOutcome): Promise<{ hash: string | undefined }> {
  const isOnItsWay = outcome.is === 'unsure' && outcome.onItsWay
  return orThrow((isOnItsWay && (await outcome.checkStatus())) || outcome)
}
