import { type Abi, type Address, getAddress } from 'viem'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { AccountPayer } from '#chains/evm/evmSigner.ts'
import type { EvmCall } from '#chains/evm/examineCall.ts'
import type { WithReceipt } from '#chains/evm/followCall.ts'
import type { CallOptions } from '#chains/evm/sendCall.ts'
import { type ApprovalStep, type CallStep, evmStep } from '#chains/evm/sendCalls.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { ACCRUAL_GAS } from '#defi/accrualGas.ts'
import { type OnProgress, unsent } from '#lib/outcome.ts'
import { type JobOutcome, runJob } from '#lib/runJob.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { randomId } from '#lib/randomId.ts'

import { LEND_ERROR_ABI, lendErrorLine } from './core/lendErrors.ts'
import { lendStepT as t } from './texts.ts'

/** Who acts: the account is sender, owner and receiver at once. */
export interface Lender extends AccountPayer, Pick<CallOptions, 'timeoutMs' | 'mostFee'> {
  readonly chain: ChainDescriptor
  /** Is told each call, which is then not sent. */
  readonly onlyAsks?: (call: EvmCall) => void
  readonly onProgress?: OnProgress | undefined
}

export interface Venue {
  readonly name: string
  /** Its custom errors, and our sentence for one of them; by default those of Euler and Curvance. */
  readonly errorAbi?: Abi
  readonly explain?: (reason: string) => string | undefined
}

export type LendStep = ApprovalStep | CallStep
export type LendOutcome = JobOutcome<WithReceipt>
export type Refusals = Required<Pick<CallOptions, 'errorAbi' | 'wouldRevert'>>
type Plan = (owner: Address) => Promise<readonly LendStep[]> | readonly LendStep[]

/** Sends the steps that `plan` makes, each after its dry run. What `plan` throws ends as "unsent". Never throws. */
export async function runSteps(
  { onProgress, ...lender }: Lender,
  refusals: Refusals,
  plan: Plan,
): Promise<LendOutcome> {
  try {
    const steps = await plan(getAddress(lender.account.evmAddress))
    const payer = { ...lender, ...refusals, job: randomId() }
    const job = steps.map((step) =>
      evmStep(payer, 'approve' in step || step.idempotent ? step : { once: 'defi', ...step }),
    )
    return runJob(job, { onProgress })
  } catch (error) {
    return unsent(error)
  }
}

export const sendLendTx = (lender: Lender, venue: Venue, plan: Plan): Promise<LendOutcome> =>
  runSteps(
    lender,
    {
      errorAbi: venue.errorAbi ?? LEND_ERROR_ABI,
      wouldRevert: (reason, _, selector) =>
        t('rejected', { venue: venue.name, reason: revertLine(venue, reason, selector) }).trim(),
    },
    async (owner) =>
      (await plan(owner)).map((step) =>
        'approve' in step ? step : { gas: { extra: ACCRUAL_GAS }, ...step },
      ),
  )

function revertLine(
  { name, explain = lendErrorLine }: Venue,
  reason: string,
  selector: string | undefined,
): string {
  return explain(reason) ?? (selector ? `unknown error ${selector}` : quotedRevert(name, reason))
}

/** Anybody can write a contract, so its own text is shown as its words, never as ours. */
export const quotedRevert = (venue: string, reason: string): string =>
  reason && humanizeError(new ServiceRefusal(venue, reason), ' ').trim()
