import { lookAtPayment, mayLand } from '#chains/lookAtPayment.ts'
import { type NewPayment, type Payment, knownPayments } from '#chains/payments.ts'
import { t } from '#guard/pipeline/texts.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { formatClock } from '#lib/format/time.ts'
import { UserError } from '#lib/UserError.ts'

/** Sites that wait for a slow network ask again within minutes. */
const RECENT_MS = 600_000

/** The site has just been paid the same. Nothing was signed. */
export class RepeatedPayment extends UserError {
  readonly earlier: Payment

  constructor(earlier: Payment) {
    const { amount, coin, at } = earlier
    const sum = `${formatAmount(amount ?? 0, 8)} ${coin.symbol}`
    super(t('repeats', { sum, time: formatClock(at) }))
    this.earlier = earlier
  }
}

type Asked = Pick<NewPayment, 'network' | 'payer' | 'to' | 'coin' | 'amount' | 'site'>

/** A site can ask twice for one purchase. `known`: the earlier payments that the person has been told of. */
export async function assertNew(next: Asked | undefined, known: readonly string[] = []): Promise<void> {
  if (!next || next.amount === null) return
  const keyOf = ({ network, payer, to, coin, amount, site }: Asked) =>
    [network, payer, to, coin.address, amount, site].join('|').toLowerCase()
  const key = keyOf(next)
  for (const one of await knownPayments()) {
    if (Date.now() - one.at > RECENT_MS || keyOf(one) !== key) continue
    // The site may never have sent it, or too late.
    const look = await lookAtPayment(one)
    if (!mayLand(look) && !look.isOver && look.state !== 'confirmed') continue
    if (known.includes(one.id)) return
    throw new RepeatedPayment(one)
  }
}
