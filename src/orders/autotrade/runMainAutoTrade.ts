import type { AgentSettings } from '#app/settings/defaultSettings.ts'
import type { AccountPayer } from '#chains/evm/evmSigner.ts'
import type { PaidOut } from '#chains/payments.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { asLanded } from '#orders/autopilot/asLanded.ts'
import type { AutopilotBatch, SwapBatch } from '#orders/autopilot/autopilotBatch.ts'
import { AutopilotRefusal } from '#orders/autopilot/AutopilotRefusal.ts'
import { buildAutopilotBatch } from '#orders/autopilot/buildAutopilotBatch.ts'
import { recordAutopilotOutcome } from '#orders/autopilot/recordAutopilotOutcome.ts'
import type { AutopilotOutcome, UnattendedRun } from '#orders/unattendedModes.ts'

import {
  notBuilt,
  refused,
  runExclusiveAutoTrade,
  settleRun,
  shortErrorText,
  stopped,
} from './autoTradeRun.ts'
import { sendAutoTrade } from './sendAutoTrade.ts'
import { recordAutoTradeSpend, releaseAutoTradeSpend } from './spendLog.ts'
import { autoTradeT as t } from './texts.ts'

type Keyring = AccountPayer['keyring']

export const runMainAutoTrade = (run: UnattendedRun, keyring: Keyring): Promise<AutopilotOutcome> =>
  runExclusiveAutoTrade(run.account, (settings) => executeMainAutoTrade(run, keyring, settings))

async function executeMainAutoTrade(
  { action, receiptId, account, portfolio, onStep }: UnattendedRun,
  keyring: Keyring,
  settings: AgentSettings,
): Promise<AutopilotOutcome> {
  onStep(t('building'))
  let batch: AutopilotBatch
  try {
    batch = await buildAutopilotBatch(action, account.evmAddress, portfolio ?? { rows: [] }, null, settings)
  } catch (error) {
    return error instanceof AutopilotRefusal ? refused(error.message) : notBuilt(shortErrorText(error))
  }
  const reserved = recordAutoTradeSpend(batch.usd, settings.mainAutotradeDailyUsd)
  if (!reserved.ok) return refused(reserved.reason)

  const { calls, finalCall, summary } = batch
  const terms = batch.family === 'swap' ? batch.terms : undefined
  const steps = finalCall ? [...calls, finalCall] : calls
  // Not as a "swap", whose end would approve some other open proposal.
  const paying = batch.family === 'swap' ? { call: steps.at(-1), paid: paidIn(batch) } : batch.deposit
  const sent = await sendAutoTrade({ account, keyring }, steps, onStep, terms, paying)
  const execution = (hash: string) => ({
    chainId: 'monad',
    hash,
    explorer: transactionPage('monad', hash),
    summary,
  })
  if (sent.is === 'untraded') {
    releaseAutoTradeSpend(reserved.id)
    return sent.outcome
  }
  if (sent.is === 'stopped') {
    if (sent.hash) await settleRun(receiptId, execution(sent.hash), sent.reason)
    return stopped(sent.reason, sent.hash)
  }
  const landed = asLanded(batch, sent.deal)
  const { hash, explorer } = execution(sent.hash)
  const unplaced = await recordAutopilotOutcome(landed, account.evmAddress, hash, explorer)
  await settleRun(receiptId, { ...execution(hash), summary: landed.summary }, unplaced)
  return unplaced ? stopped(unplaced) : { ran: true, hash, summary: landed.summary }
}

const paidIn = ({ meta: { from, amount }, usd }: SwapBatch): PaidOut => ({
  to: '',
  coin: from,
  amount,
  usd,
  use: 'trade',
})
