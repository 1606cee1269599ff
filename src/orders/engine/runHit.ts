import { humanizeError } from '#app/i18n/humanizeError.ts'
import { attempt } from '#lib/attempt.ts'
import { UserError } from '#lib/UserError.ts'
import type { RuleHit } from '#orders/rules/core/evaluate.ts'
import { type OrderRule, priceKey } from '#orders/rules/core/orderRule.ts'
import { ruleAction } from '#orders/rules/core/ruleAction.ts'
import { afterAlert, afterFailure } from '#orders/rules/core/transitions.ts'
import { changeRule, listRules } from '#orders/rules/ruleStore.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { type Counts, endAsRun, endAsUnconfirmed } from './endings.ts'
import type { OrdersHost, RuleExecutor, RuleRun, RuleRunOutcome } from './ordersHost.ts'
import { engineT as t } from './texts.ts'

/** Runs one fired rule and saves how it ended. */
export async function runHit(
  hit: RuleHit,
  execute: RuleExecutor,
  host: OrdersHost,
  now: number,
): Promise<Counts> {
  const { rule } = hit
  const { symbol, chainId } = rule.subject
  if (!(await listRules(rule.owner)).some(({ id, status }) => id === rule.id && status === 'armed')) return []

  const portfolio = host.portfolio()
  const action = ruleAction(rule, heldAmount(rule, portfolio))
  if (action['amount'] === undefined && !hasAnswered(portfolio, chainId)) return []
  const outcome = await executeOnce(execute, { hit, action, host }, now)

  if (outcome.ran) return endAsRun(rule, { ...hit, ...outcome }, host, now)
  const { alert, retry, unconfirmedHash: hash } = outcome
  if (hash) return endAsUnconfirmed(rule, openRunOf(hit, hash, now), alert, host, now)

  const saved = await changeRule(rule.owner, rule.id, (stored) => {
    const closed = { ...stored, openRun: undefined }
    return stored.status === 'armed' ? (retry ? afterFailure : afterAlert)(closed, alert, now) : closed
  })
  const failed: Counts = retry ? ['failed'] : []
  if (saved?.status !== 'alerting') return failed
  host.notify(t(rule.kind === 'dca' ? 'due' : 'hit', { symbol }), `${hit.reason}. ${alert}`, 'alert')
  attempt(() => host.propose(action))
  return [...failed, 'alerted']
}

/** The hash is stored on the rule before the broadcast, in the same step that checks that the rule is still armed. */
async function executeOnce(
  execute: RuleExecutor,
  run: Omit<RuleRun, 'beforeBroadcast'>,
  now: number,
): Promise<RuleRunOutcome> {
  const { owner, id } = run.hit.rule
  let stored: string | undefined
  const beforeBroadcast: RuleRun['beforeBroadcast'] = async (signed) => {
    const openRun = { ...openRunOf(run.hit, signed.hash, now), ...signed }
    const saved = await changeRule(owner, id, (rule) =>
      rule.status === 'armed' ? { ...rule, openRun } : undefined,
    )
    if (!saved) throw new UserError(t('cancelled'))
    stored = signed.hash
  }
  try {
    return await execute({ ...run, beforeBroadcast })
  } catch (error) {
    if (stored) return { ran: false, retry: false, alert: t('unconfirmed'), unconfirmedHash: stored }
    return { ran: false, retry: true, alert: humanizeError(error) }
  }
}

const openRunOf = ({ price, leg, reason }: RuleHit, hash: string, at: number) => ({
  hash,
  at,
  price,
  leg,
  reason,
})

function heldAmount({ subject }: OrderRule, portfolio: Portfolio | undefined): number | undefined {
  const key = priceKey(subject)
  return portfolio?.rows.find(({ chainId, token }) => priceKey({ chainId, token: token.address }) === key)?.ui
}

/** Only then does a missing row mean that the token isn't held. */
function hasAnswered(portfolio: Portfolio | undefined, chain: string): boolean {
  if (!portfolio || portfolio.pendingChains?.includes(chain)) return false
  return !portfolio.chainErrors.some(({ chainId }) => chainId === chain)
}
