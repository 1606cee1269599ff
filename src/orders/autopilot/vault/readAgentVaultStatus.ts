import { useSettingsStore } from '#app/settings/settings.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { inMon, readWei } from '#orders/autopilot/monad.ts'
import { type AgentOwner, agentSessionSigner, vaultAddressOf } from '#orders/autopilot/session/agentKeys.ts'
import {
  agreedStatus,
  type AutopilotStatus,
  autopilotStatus,
} from '#orders/autopilot/session/autopilotStatus.ts'
import { type GasTankAdvice, gasTankAdvice, REFILL_WEI } from '#orders/autopilot/session/gasTankAdvice.ts'
import { sessionAllowance } from '#security/smartAccount/core/sessionPolicy.ts'

export interface AgentVaultStatus extends AutopilotStatus {
  readonly vault: Hex
  readonly vaultWei: bigint
  readonly vaultMon: number
  readonly refill: GasTankAdvice
  /** The main account itself holds a live session for the same key. */
  readonly legacyOnMain: boolean
}

export async function readAgentVaultStatus(owner: AgentOwner): Promise<AgentVaultStatus> {
  // A revoke in another tab has moved the account to its next key.
  await useSettingsStore.getState().loadAgent()
  const [vault, { address: signer }] = await Promise.all([vaultAddressOf(owner), agentSessionSigner(owner)])
  const [status, vaultWei, main] = await Promise.all([
    agreedStatus(vault, signer),
    readWei(vault),
    autopilotStatus(owner.account.evmAddress as Hex, signer).catch(() => undefined),
  ])
  const { live, session, tankWei } = status
  const canRefill = live && session !== null && sessionAllowance(session, Date.now() / 1000).gas >= REFILL_WEI
  return {
    ...status,
    vault,
    vaultWei,
    vaultMon: inMon(vaultWei),
    refill: gasTankAdvice(tankWei, vaultWei, canRefill),
    legacyOnMain: main?.live ?? false,
  }
}
