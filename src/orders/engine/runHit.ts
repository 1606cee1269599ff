import { humanizeError } from '#app/i18n/humanizeError.ts'
import { queryClient } from '#app/storage/queryClient.ts'
import { UserError } from '#lib/UserError.ts'
import type { RuleHit } from '#orders/rules/core/evaluate.ts'
import { heldAmount, isOpenedSince, isSoldOut, tradeByHand } from '#orders/rules/askedTrade.ts'
import { type Ask, isBuy, isVaultSale } from '#orders/rules/core/orderRule.ts'
import { ruleAction } from '#orders/rules/core/ruleAction.ts'
import { afterAlert, afterBadPrice, afterFailure } from '#orders/rules/core/transitions.ts'
import { changeRule, listRules } from '#orders/rules/ruleStore.ts'
import { readOldBalances } from '#portfolio/readOldBalances.ts'

import { type Counts, endAsRun, endAsUnconfirmed } from './endings.ts'
import type { OrdersHost, RuleExecutor, RuleRun, RuleRunOutcome } from './ordersHost.ts'
import { engineT as t } from './texts.ts'

/** Browsers slow down what runs in the background. */
const BALANCES_MS = 15_000

/** Runs one fired rule and saves how it ended. */
export async function runHit(
  hit: RuleHit,
  execute: RuleExecutor,
  host: OrdersHost,
  now: number,
): Promise<Counts> {
  const { rule, price, leg } = hit
  const { symbol } = rule.subject
  if (!isBuy(rule) && !isVaultSale(rule)) await readOldBalances(queryClient, BALANCES_MS)
  // After a lock or a change of account, the balances belong to another account.
  if (!host.isOpen()) return []
  if (!(await listRules(rule.owner)).some(({ id, status }) => id === rule.id && status === 'armed')) return []

  const portfolio = host.portfolio()
  const held = heldAmount(rule, portfolio)
  const sized = ruleAction(rule, held)
  if (sized['amount'] === undefined && !isVaultSale(rule) && held === undefined) return []
  const action = isSoldOut(rule, portfolio) ? { ...sized, amount: undefined } : sized
  const outcome = await executeOnce(execute, { hit, action, host }, now)

  if (outcome.ran) return endAsRun(rule, { ...hit, ...outcome }, host, now)
  const { alert, retry, isBadPrice, unconfirmedHash: hash } = outcome
  if (hash) return endAsUnconfirmed(rule, openRunOf(hit, hash, now), alert, host, now)

  // A recurring buy that was opened at the slot before may still be made.
  const openedAt = isOpenedSince(rule, rule.ask?.at ?? 0) ? rule.ask?.openedAt : undefined
  const ask: Ask = { at: now, price, leg, openedAt }
  const saved = await changeRule(rule.owner, rule.id, (stored) => {
    const closed = { ...stored, openRun: undefined }
    if (stored.status !== 'armed' || isOpenedSince(stored, now)) return closed
    if (isBadPrice) return afterBadPrice(closed, alert, now, rule.kind === 'limit' ? undefined : ask)
    return retry ? afterFailure(closed, alert, now, { ask }) : afterAlert(closed, alert, now, ask)
  })
  const failed: Counts = retry ? ['failed'] : []
  if (!saved || saved.ask?.at !== now) return failed
  const trade = tradeByHand(saved, portfolio)
  const title = t(rule.kind === 'dca' ? 'due' : 'hit', { symbol })
  const asked = trade && { rule: saved, action: trade, canWait: isBadPrice === true }
  host.notify(title, `${hit.reason}. ${alert}`, 'alert', asked)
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
      rule.status === 'armed' && !isOpenedSince(rule, now) ? { ...rule, openRun } : undefined,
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
