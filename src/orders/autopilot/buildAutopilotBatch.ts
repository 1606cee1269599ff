import { autopilot } from '#config/deployment/autopilot.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { UserError } from '#lib/UserError.ts'
import { UNATTENDED_TOOLS } from '#orders/agentLimits.ts'
import type { SessionPolicy } from '#security/smartAccount/core/sessionPolicy.ts'

import type { AutopilotBatch, AutopilotLimits } from './autopilotBatch.ts'
import { AutopilotRefusal } from './AutopilotRefusal.ts'
import { readWei } from './monad.ts'
import type { Holdings } from './resolveMonadToken.ts'
import { VAULT_MON_RESERVE } from './session/gasTankAdvice.ts'
import { sizeAutopilotKuruLimit } from './sizeAutopilotKuruLimit.ts'
import { sizeAutopilotSwap } from './sizeAutopilotSwap.ts'
import { autopilotT as t } from './texts.ts'

/** With a policy the calls are the vault's, without one the main account's. */
export async function buildAutopilotBatch(
  action: AgentAction,
  owner: string,
  portfolio: Holdings,
  policy: SessionPolicy | null,
  limits: AutopilotLimits,
): Promise<AutopilotBatch> {
  if (!UNATTENDED_TOOLS.includes(action.tool)) throw new UserError(t('alwaysPanel'))
  if (policy && !autopilot.enabled) throw new AutopilotRefusal(t('notAvailable'))
  const batch =
    action.tool === 'kuru_limit'
      ? await sizeAutopilotKuruLimit(action, owner, portfolio, limits)
      : await sizeAutopilotSwap(action, owner, portfolio, policy, limits)
  if (policy && batch.calls.some(({ to }) => autopilot.blockedTargets.includes(to.toLowerCase())))
    throw new AutopilotRefusal(t('notAvailable'))
  // A swap is sized without what the vault has to keep.
  const deposit = batch.family === 'kuru' ? batch.deposit?.call.value : undefined
  if (policy && deposit && (await readWei(owner)) < deposit + VAULT_MON_RESERVE)
    throw new AutopilotRefusal(t('vaultKeeps'), { code: 'short' })
  return batch
}
