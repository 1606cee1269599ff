import { parseEther } from 'viem'

import type { WithReceipt } from '#chains/evm/followCall.ts'
import { report } from '#lib/outcome.ts'
import { type JobStep, runJob } from '#lib/runJob.ts'
import { readWei } from '#orders/autopilot/monad.ts'
import {
  type AgentOwner,
  agentSessionSigner,
  sessionRotationOf,
  vaultAddressOf,
} from '#orders/autopilot/session/agentKeys.ts'
import type { GasTankAdvice } from '#orders/autopilot/session/gasTankAdvice.ts'
import { runPolicyBatch } from '#orders/autopilot/session/runPolicyBatch.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'

import { readAgentVaultStatus } from './readAgentVaultStatus.ts'
import { emptyingCall, sendAs, sendFromMain, type VaultOutcome } from './vaultSending.ts'
import { type Ended, whenLanded } from './whenLanded.ts'

/** More than what a return leaves behind. */
const WORTH_RETURNING_WEI = parseEther('0.01')

export async function topUpGasTank(owner: AgentOwner, mon: number): Promise<VaultOutcome> {
  const { address } = await agentSessionSigner(owner)
  const paid = { coin: { address: 'native', symbol: 'MON' }, amount: mon }
  return sendFromMain(owner, { to: address, value: parseEther(String(mon)) }, address, paid)
}

/** Answers with the advice that it acted on. */
export async function refillGasTank(owner: AgentOwner): Promise<Ended<GasTankAdvice>> {
  const { vault, signer, refill } = await readAgentVaultStatus(owner)
  if (refill.action !== 'refill') return refill
  const outcome = await runPolicyBatch(owner, vault, [{ to: signer, value: refill.amountWei, data: '0x' }])
  return whenLanded(outcome, () => refill)
}

/**
 * The revoked keys that still hold gas, and the present one when a reload kept a revoke from moving on. They
 * are read, not listed, so that no crash can lose one.
 */
export async function strandedGasTanks(owner: AgentOwner): Promise<{ rotation: number; wei: bigint }[]> {
  const present = sessionRotationOf(owner.account)
  const tanks = await Promise.all(
    Array.from({ length: present + 1 }, async (_, rotation) => {
      const { address } = await agentSessionSigner(owner, rotation)
      return { rotation, wei: await readWei(address) }
    }),
  )
  const full = tanks.filter(({ wei }) => wei > WORTH_RETURNING_WEI)
  const isInUse = full.at(-1)?.rotation === present && (await readAgentVaultStatus(owner)).session !== null
  return isInUse ? full.slice(0, -1) : full
}

export function returnGasTanks(owner: AgentOwner, rotations: readonly number[]): Promise<VaultOutcome> {
  const stepOf = (rotation: number): JobStep<WithReceipt> => ({
    label: t('returningTank'),
    idempotent: true,
    send: async (onProgress) => {
      report(onProgress, { doing: t('returningTank') })
      const signer = await agentSessionSigner(owner, rotation)
      const call = await emptyingCall(signer.address, await vaultAddressOf(owner))
      return call && sendAs({ ...owner, onProgress }, signer, call)
    },
  })
  return runJob(rotations.map(stepOf), { onProgress: owner.onProgress })
}
