import { isAddressEqual } from 'viem'
import { getBlock } from 'viem/actions'

import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import { pollUntil } from '#lib/poll.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { updateOnce } from '#privacy/confidential/account/updateOnce.ts'
import { decideUpdate } from '#privacy/confidential/account/decideUpdate.ts'
import { stepsToReach, updateAmountOf } from '#privacy/confidential/account/planUpdate.ts'
import type { OpenAccount } from '#privacy/confidential/account/readConfidentialAccount.ts'
import { hiddenPayment } from '#privacy/confidential/confidentialTokens.ts'
import {
  type MonadOutcome,
  type MonadSender,
  type MonadStep,
  sendMonadCalls,
} from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { type V3Request, updateOf } from '#privacy/confidential/v3/prepareUpdateV3.ts'

import type { TavriskKey } from './tavriskKey.ts'
import { readTavriskAccount, tavriskExists } from './tavriskReads.ts'
import { bearerT as t } from './texts.ts'

export interface Claim {
  readonly tavrisk: TavriskKey
  readonly wrapper: Hex
  /** Pays the person's own private balance, or an address in public. */
  readonly request: V3Request
  readonly confirmedSkips?: readonly bigint[]
  /** The most updates it may take. */
  readonly limit?: number
}

const CLAIM_SECONDS = 3600n

/**
 * From the claimer's own address, which pays the fees. Each update folds up to eight queued entries, and the last one
 * pays. What was done stays done, so a claim can be taken up again.
 */
export async function claimTavrisk(
  sender: MonadSender,
  { tavrisk, wrapper, request, confirmedSkips = [], limit }: Claim,
): Promise<MonadOutcome> {
  const { account, keys, token } = tavrisk
  const destination = request.withdraw?.to ?? request.send?.to
  if (destination && isAddressEqual(destination, account)) throw new UserError(t('ownAddress'))
  if (!(await tavriskExists(tavrisk))) throw new UserError(t('noTavrisk'))
  const amount = updateAmountOf(request)
  const first = await readTavriskAccount(tavrisk, wrapper)
  const most = limit ?? stepsToReach(first.view.available, first.unconsumed, amount) + 1

  // What each update was built on. A step that is tried again replaces its own; the next one runs only after it has landed.
  const updates: { readonly nonce: bigint; readonly pays: boolean }[] = []
  const step = (at: number): MonadStep => ({
    label: t('step.claim', { step: at }),
    leaves: t('leaves.cleared'),
    record: hiddenPayment(token),
    once: updateOnce(wrapper),
    wouldRevert: () => t('changedMeanwhile'),
    call: async (onStep) => {
      const last = updates[at - 2]
      if (updates.slice(0, at - 1).some(({ pays }) => pays)) return undefined
      onStep(at === 1 ? t('step.readingTavrisk') : t('step.clearing', { step: at }))
      const seen = await readPast(tavrisk, wrapper, last?.nonce)
      const { read, plan } = await decideUpdate(monad(), keys, seen, amount, confirmedSkips, 'tavrisk')
      if (!plan.final && at === most) throw new UserError(t('moreQueued'))
      const { timestamp } = await getBlock(monadPublicClient())
      const update = updateOf(wrapper, account, keys, read, {
        request: plan.final ? request : {},
        take: plan.take,
        deadline: timestamp + CLAIM_SECONDS,
      })
      updates[at - 1] = { nonce: seen.state.nonce, pays: plan.final }
      return update.prove(onStep)
    },
  })
  return sendMonadCalls(
    sender,
    Array.from({ length: most }, (_, at) => step(at + 1)),
  )
}

/** Once the node shows what the last step did. */
async function readPast(tavrisk: TavriskKey, wrapper: Hex, folded: bigint | undefined): Promise<OpenAccount> {
  if (folded === undefined) return readTavriskAccount(tavrisk, wrapper)
  const seen = await pollUntil(
    async () => {
      const read = await readTavriskAccount(tavrisk, wrapper)
      return read.state.nonce > folded ? read : undefined
    },
    { everyMs: 500, timeoutMs: 4000 },
  )
  if (!seen) throw new UserError(t('stepNotSeen'))
  return seen
}
