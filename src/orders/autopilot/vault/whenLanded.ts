import type { AgentSettings } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import type { Failure } from '#lib/outcome.ts'
import { settleReceipt } from '#receipts/settleReceipt.ts'

export type Ended<Result> = Result | Failure<Result>

/** Runs `finish` once the work is done: now, or when it is found or resumed later. */
export async function whenLanded<Done extends { readonly is: 'done' }, Result>(
  outcome: Ended<Done>,
  finish: (done: Done) => Result | Promise<Result>,
): Promise<Ended<Result>> {
  if (outcome.is === 'done') return finish(outcome)
  if (outcome.is === 'partial')
    return { ...outcome, resume: async (onProgress) => whenLanded(await outcome.resume(onProgress), finish) }
  if (outcome.is !== 'unsure') return outcome
  let settled: Promise<Ended<Result>> | undefined
  const checkStatus = async () => {
    const later = await outcome.checkStatus()
    return later && (settled ??= whenLanded(later, finish))
  }
  return { ...outcome, checkStatus }
}

export function changeAgent(change: (agent: AgentSettings) => Partial<AgentSettings>): Promise<void> {
  return useSettingsStore.getState().update(({ agent }) => ({ agent: { ...agent, ...change(agent) } }))
}

/** Answers with the hash. */
export async function settleVaultReceipt(hash: string, summary: string): Promise<string> {
  await settleReceipt('vault', { chainId: 'monad', hash, explorer: transactionPage('monad', hash), summary })
  return hash
}
