import { Declined } from '#app/ui/flow/flow.ts'
import { monad } from '#chains/evm/monad.ts'
import { assertOnce } from '#chains/once.ts'
import { payerOn } from '#chains/payments.ts'
import { hasPaidPrivately, notePaidPrivately } from '#chains/repeat/paidPrivately.ts'
import type { Repeatable } from '#chains/repeat/repeatedPayment.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { followed } from '#lib/followed.ts'
import type { OnProgress } from '#lib/outcome.ts'
import type { ConfidentialOwner, UpdateRequest } from '#privacy/confidential/ConfidentialVersion.ts'
import { updateOnce } from '#privacy/confidential/account/updateOnce.ts'
import { UnreadableNotesError } from '#privacy/confidential/account/UnreadableNotesError.ts'
import { missingForUpdate, updateFee } from '#privacy/confidential/account/updateFee.ts'
import { updateStep } from '#privacy/confidential/account/updateStep.ts'
import type { ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'
import { affordableFee } from '#privacy/confidential/contracts/affordableFee.ts'
import {
  type MonadOutcome,
  type MonadStep,
  sendMonadCalls,
} from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { protocolT } from '#privacy/confidential/protocolTexts.ts'

import type { MovableOverview } from './readOverview.ts'
import { confT as t } from './texts.ts'

export type Move = 'wrap' | 'send' | 'unwrap'

export interface MovePlan {
  readonly move: Move
  readonly amount: bigint
  readonly to: Hex
  /** A private payment to them has arrived before. */
  readonly isKnown?: boolean
  /** What it pays to somebody else, as it would be in public. */
  readonly payment?: Repeatable
  readonly step: MonadStep
  /** Unreadable payments that it passes over. */
  readonly skipped: number
  /** The private balance after it, with what still waits in the queue. */
  readonly left?: bigint
  /** The most that it costs; `undefined` where a relay pays. */
  readonly networkFee?: bigint | undefined
  /** What the account would then lack to get the money out again. */
  readonly missingLater?: bigint
}

export interface WantedMove {
  readonly owner: ConfidentialOwner
  readonly move: Move
  readonly token: ConfidentialToken
  readonly overview: MovableOverview
  readonly amount: bigint
  /** Only of a payment. */
  readonly to: Hex
  readonly skips: readonly bigint[]
  /** Dollars for one coin, where somebody knows. */
  readonly price: number | null
}

/** With the approval before it. */
const DEPOSIT_GAS = 300_000n

/** Finds out whether it can be done, and how, before anybody waits for a proof. */
export async function planMove(wanted: WantedMove): Promise<MovePlan | Declined> {
  const { owner, move, token, overview, amount, skips } = wanted
  const { version, wrapper } = overview
  const own = owner.account.evmAddress as Hex
  await assertOnce(monad(), own, updateOnce(wrapper))
  if (move === 'wrap') {
    const value = token.native ? amount : 0n
    const [step, networkFee, missingLater] = await Promise.all([
      depositStep(wanted),
      affordableFee(own, { gas: DEPOSIT_GAS, value }),
      missingForUpdate(own, { isLarge: version.largeUpdates, besides: DEPOSIT_GAS, value }),
    ])
    return { move, amount, to: own, skipped: 0, step, networkFee, missingLater }
  }

  const to = move === 'send' ? wanted.to : own
  const request: UpdateRequest =
    move === 'send' ? { send: { to, amount } } : { withdraw: { to, amount, asNative: token.native } }
  try {
    const [update, networkFee, isKnown] = await Promise.all([
      version.prepareUpdate(owner, wrapper, request, skips),
      updateFee(own, { isLarge: version.largeUpdates }),
      hasPaidPrivately(owner, to),
    ])
    const step = updateStep(token, {
      wrapper,
      prepare: () => Promise.resolve(update),
    })
    return {
      move,
      amount,
      to,
      isKnown,
      ...(move === 'send' && { payment: publicTwin(wanted) }),
      step,
      skipped: update.skipped,
      left: update.left,
      networkFee,
    }
  } catch (error) {
    if (!(error instanceof UnreadableNotesError)) throw error
    return new Declined(t('conf.err.unreadable', { message: error.message }))
  }
}

const publicTwin = ({ owner, token, amount, to, price }: WantedMove): Repeatable => ({
  ...payerOn(monad(), owner.account),
  to,
  coin: { address: token.native ? 'native' : token.token, symbol: token.symbol },
  amount: displayNumber(amount, token.decimals),
  usd: usdValueOf(amount, token.decimals, price),
})

/** `plan` is what the person confirmed, so it is sent once. */
export function carryOutMove(
  owner: ConfidentialOwner,
  plan: MovePlan,
  onProgress: OnProgress,
): Promise<MonadOutcome> {
  const { payment, networkFee: mostFee } = plan
  const send = (told: OnProgress) =>
    sendMonadCalls({ ...owner, intent: plan, mostFee, onProgress: told }, [plan.step])
  if (!payment) return send(onProgress)
  return followed(send, onProgress, {
    before: ({ operation, hash = '' }) => notePaidPrivately(owner, payment, operation ?? hash),
  })
}

async function depositStep({ owner, token, overview, amount }: WantedMove): Promise<MonadStep> {
  const { version, wrapper } = overview
  const { token: address, native, symbol } = token
  const own = owner.account.evmAddress as Hex
  // Also before the review, so that nobody approves what can't be credited.
  const call = await version.depositCall(own, wrapper, { token: address, amount, native })
  return {
    label: protocolT('step.make'),
    ...(!native && { approve: { token: address, spender: wrapper, amount } }),
    // It stays the person's own money, so nobody is named.
    record: {
      to: '',
      coin: { address: native ? 'native' : address, symbol },
      amount: displayNumber(amount, token.decimals),
      use: 'deposit',
    },
    once: updateOnce(wrapper),
    call: async () => call,
  }
}
