// How both protocols send: one job of the EVM pipeline, with the venue's reverts in our words.
import { activeChain } from '#chains/activeChain.ts'
import { takeEvmFee } from '#chains/evm/evmFee.ts'
import type { AccountPayer } from '#chains/evm/evmSigner.ts'
import type { WithReceipt } from '#chains/evm/followCall.ts'
import { type ApprovalStep, type CallStep, evmStep } from '#chains/evm/sendCalls.ts'
import { givenBack, type PaidOut, stepOfDeal } from '#chains/payments.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type Done, type Failure, type OnProgress, report } from '#lib/outcome.ts'
import { randomId } from '#lib/randomId.ts'
import { type JobOutcome, type JobStep, runJob } from '#lib/runJob.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'
import { KURU2_CHAIN, KURU2_NATIVE } from '#portfolio/kuru/core/kuru2Markets.ts'
import type { SideToken } from '#portfolio/kuru/core/kuru2Units.ts'
import { holdDeclines } from '#receipts/settleReceipt.ts'

import { KURU2_ERRORS } from './current/kuru2Errors.ts'
import { type InFlightOrder, trackInFlight } from './ledgers/inFlight.ts'
import { kuruRevertText } from './kuruRevertText.ts'
import { kuruT as t } from './texts.ts'
import { walletToken } from './walletBalanceRaw.ts'

export interface KuruTrader extends AccountPayer {
  readonly onProgress?: OnProgress | undefined
  readonly timeoutMs?: number
}

export type KuruResult<Result> = Result | Failure<Result>

export interface KuruCallStep extends CallStep {
  /** A repetition would commit money again, so it is stored before its broadcast. */
  readonly track?: 'deposit' | InFlightOrder
}

export type KuruStep = KuruCallStep | ApprovalStep

/** Gets the job's last transaction. `isLate`: it was found after the wait had ended. */
type Finish<Result> = (last: Done<WithReceipt>, isLate: boolean) => Result | Promise<Result>

export const ownerOf = ({ account }: KuruTrader): Hex => account.evmAddress as Hex

export async function runKuruJob<Result>(
  asked: KuruTrader,
  steps: readonly KuruStep[],
  finish: Finish<Result>,
): Promise<KuruResult<Result>> {
  const trader = { ...asked, job: asked.job ?? randomId() }
  const job = steps.map((step) => jobStep(trader, step))
  return finished(await runJob(job, { onProgress: trader.onProgress }), finish, false)
}

function jobStep(trader: KuruTrader, step: KuruStep): JobStep<WithReceipt> {
  const { account, keyring, job, timeoutMs } = trader
  const sender = {
    chain: activeChain(KURU2_CHAIN),
    account,
    keyring,
    job,
    ...(timeoutMs !== undefined && { timeoutMs }),
  }
  const plain = evmStep(
    sender,
    'approve' in step
      ? step
      : { errorAbi: KURU2_ERRORS, wouldRevert: kuruRevertText, record: stepOfDeal('lastStep'), ...step },
  )
  const send: JobStep<WithReceipt>['send'] = (onProgress, earlier) =>
    plain.send((progress) => onProgress({ ...progress, doing: plain.label }), earlier)
  const track = 'approve' in step ? undefined : step.track
  if (!track) return { ...plain, send }
  const order = track === 'deposit' ? undefined : track
  return {
    ...plain,
    send: (onProgress, earlier) =>
      holdDeclines(trackInFlight(ownerOf(trader), order, onProgress, (listener) => send(listener, earlier))),
  }
}

async function finished<Result>(
  outcome: JobOutcome<WithReceipt>,
  finish: Finish<Result>,
  isLate: boolean,
): Promise<KuruResult<Result>> {
  // The last step always has a result: only approvals are skipped, and no job ends with one.
  if (outcome.is === 'done') return finish(outcome.steps.at(-1) as Done<WithReceipt>, isLate)
  if (outcome.is === 'partial')
    return {
      ...outcome,
      resume: async (onProgress) => finished(await outcome.resume(onProgress), finish, true),
    }
  if (outcome.is !== 'unsure') return outcome
  let settled: Promise<KuruResult<Result>> | undefined
  const checkStatus = async () => {
    const later = await outcome.checkStatus()
    return later && (settled ??= finished(later, finish, true))
  }
  return { ...outcome, checkStatus }
}

/** The approval that a deposit of this token needs: none for MON. */
export function approvalSteps(token: Hex, spender: Hex, amount: bigint): KuruStep[] {
  return token === KURU2_NATIVE || amount <= 0n
    ? []
    : [{ label: t('approving'), approve: { token, spender, amount } }]
}

/** Tops the venue account up for an order. A fresh plan sees what has arrived and doesn't deposit it again. */
export function topUpSteps(
  coin: SideToken,
  amount: bigint,
  call: { to: Hex; data: Hex; value: bigint },
): KuruStep[] {
  if (amount <= 0n) return []
  return [
    ...approvalSteps(coin.token, call.to, amount),
    {
      label: t('kuru.depositing'),
      call,
      leaves: t('depositStays'),
      idempotent: true,
      track: 'deposit',
      record: depositOf(call.to, coin, amount),
    },
  ]
}

/** A token that the wallet doesn't know is left to the explorers. */
export function payoutOf(from: string, ...tokens: readonly [Hex, Hex?]): Pick<CallStep, 'record'> {
  const [coin, other] = tokens.flatMap(
    (token) => (token && curatedToken(KURU2_CHAIN, walletToken(token))) ?? [],
  )
  return coin ? { record: givenBack(from, coin, other) } : {}
}

export const depositOf = (to: string, { token, symbol, decimals }: SideToken, amount: bigint): PaidOut => ({
  to,
  coin: { address: walletToken(token), symbol },
  amount: displayNumber(amount, decimals),
  use: 'deposit',
})

export function takeKuruFee({ account, keyring, job, onProgress }: KuruTrader, token: Hex, basisRaw: bigint) {
  const onStatus = (doing: string) => report(onProgress, { doing })
  return takeEvmFee({
    chain: activeChain(KURU2_CHAIN),
    account,
    keyring,
    job,
    token: walletToken(token),
    basisRaw,
    side: 'input',
    onStatus,
  })
}
