import { poolT as t } from '#privacy/pool/texts.ts'

/** What the guard thinks of a deposit. Only "ok" lets it go. */
export interface DepositCheckResult {
  readonly verdict: string
  readonly reason: string
}

const SENTENCES = {
  below_minimum: 'verdict.belowMinimum',
  limit_exceeded: 'verdict.limit',
  insufficient_balance: 'verdict.balance',
  needs_gas: 'verdict.gas',
  needs_signature: 'verdict.signature',
  paused: 'verdict.paused',
  retry_later: 'verdict.busy',
  rate_limited: 'verdict.busy',
} as const

export function depositVerdictText({ verdict, reason }: DepositCheckResult): string {
  if (verdict === 'denied')
    return /^[a-z\d_]{1,64}$/.test(reason)
      ? t('verdict.deniedFor', { reason: reason.replaceAll('_', ' ') })
      : t('verdict.denied')
  return t(Object.hasOwn(SENTENCES, verdict) ? SENTENCES[verdict as keyof typeof SENTENCES] : 'verdict.other')
}
