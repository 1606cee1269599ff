import { isIncome, isPaidAfter, type Payment } from '#chains/payments.ts'
import { groupBy } from '#lib/groupBy.ts'

/** One row of the history: a payment with the transactions that only belong to it. */
export interface Deal {
  readonly payment: Payment
  readonly steps: readonly Payment[]
}

const isStep = ({ use }: Payment) => use === 'firstStep' || use === 'lastStep'
/** Of steps, only the wallet's own fee moves money, unless it failed. */
export const isFee = (step: Payment): boolean =>
  isStep(step) && hasWorked(step) && (step.raw !== undefined || step.amount !== null)

/** As far as anybody knows. */
const hasWorked = ({ end }: Payment) => !end || end.is === 'done'

const isSameCoin = (one: string | undefined, other: string) => one?.toLowerCase() === other.toLowerCase()

/** The fee left what came, and not what went. */
export const isFromOutput = ({ coin }: Payment, deal: Payment): boolean =>
  isIncome(deal) || !isSameCoin(deal.coin.address, coin.address)

/** In the given order. `belongs`: what stands in another one's row. */
export function dealsOf(payments: readonly Payment[]): {
  readonly deals: readonly Deal[]
  readonly belongs: ReadonlySet<Payment>
} {
  const marked = groupBy(
    payments.filter(({ job }) => job),
    ({ job }) => job,
  )
  const steps = new Map<Payment, Payment[]>()
  const belongs = new Set<Payment>()
  for (const job of marked.values()) {
    const byTime = job.toSorted((one, other) => one.at - other.at)
    for (const step of byTime) {
      const owner = ownerOf(step, byTime)
      if (!owner || owner === step) continue
      // What explorers say of a call that nobody wrote more about stays, but for its network fee.
      if (isStep(step)) belongs.add(step)
      steps.set(owner, [...(steps.get(owner) ?? []), step])
    }
  }
  const isUnmarkedStep = isInAnotherRow(payments)
  for (const payment of payments) if (!payment.job && isUnmarkedStep(payment)) belongs.add(payment)
  return {
    deals: payments
      .filter((payment) => !belongs.has(payment))
      .map((payment) => ({ payment, steps: steps.get(payment) ?? [] })),
    belongs,
  }
}

/** The payment whose row has this one; itself where that is its own, nothing where it has none. */
function ownerOf(step: Payment, job: readonly Payment[]): Payment | undefined {
  if (!isStep(step) && !step.unlisted) return step
  const listed = job.filter(
    (one) => !isStep(one) && !one.unlisted && one.network === step.network && one.payer === step.payer,
  )
  if (isFee(step))
    // A fee whose deal never followed has left all the same.
    return listed.find((one) => hasWorked(one) && takesFee(one, step)) ?? step
  return (
    listed.find(({ at }) => at >= step.at) ??
    listed.at(-1) ??
    job.find((one) => one.use === 'firstStep' || isFee(one))
  )
}

const takesFee = ({ coin, gets }: Payment, fee: Payment) =>
  [coin.address, gets?.address].some((one) => isSameCoin(one, fee.coin.address))

/** What follows a first step later belongs to another deal. */
const DEAL_MS = 3_600_000

/** For steps without a mark: by who paid, on which network, and when. */
function isInAnotherRow(payments: readonly Payment[]): (step: Payment) => boolean {
  const placeOf = ({ network, payer }: Payment) => `${network} ${payer}`
  const listed = groupBy(
    payments.filter(({ unlisted }) => !unlisted),
    placeOf,
  )
  return (step) => {
    if (step.use === 'begun') return payments.some((later) => isPaidAfter(step, later))
    if (step.use !== 'firstStep') return step.use === 'lastStep'
    return (listed.get(placeOf(step)) ?? []).some(({ at }) => at >= step.at && at < step.at + DEAL_MS)
  }
}
