// The session key pays for its own transactions. Its MON is the gas tank.

import { parseEther } from 'viem'

import { MONAD_ACCOUNT_RESERVE } from '#core/chains/gasReserve.ts'
import { inMon } from '#orders/autopilot/monad.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'

const HEALTHY_MON = 0.3
/** Below it the key starts no batch, not even the one that would refill it. */
const LEAST_MON = 0.1
export const GAS_TANK_REFILL_MON = 0.5

const wei = (mon: number) => parseEther(String(mon))

export const TANK_LOW_WEI = wei(LEAST_MON)
export const REFILL_WEI = wei(GAS_TANK_REFILL_MON)
/** An armed vault runs a contract's code, so Monad makes it keep this much. It also pays for a sweep or a revoke. */
export const VAULT_MON_RESERVE = MONAD_ACCOUNT_RESERVE

export type GasTankAdvice =
  | { readonly action: 'none' | 'stranded' | 'vault-empty'; readonly reason: string }
  | { readonly action: 'refill'; readonly amountWei: bigint; readonly reason: string }

export function gasTankAdvice(tankWei: bigint, vaultWei: bigint, canRefillFromVault = false): GasTankAdvice {
  if (tankWei >= wei(HEALTHY_MON)) return { action: 'none', reason: t('tank.fine') }
  if (!canRefillFromVault) return { action: 'stranded', reason: t('tank.low', { mon: HEALTHY_MON }) }
  if (tankWei < TANK_LOW_WEI) return { action: 'stranded', reason: t('tank.cantRefill', { mon: LEAST_MON }) }
  const refill = { mon: GAS_TANK_REFILL_MON }
  const needed = REFILL_WEI + VAULT_MON_RESERVE
  if (vaultWei < needed)
    return { action: 'vault-empty', reason: t('tank.vaultEmpty', { mon: inMon(needed) }) }
  return { action: 'refill', amountWei: REFILL_WEI, reason: t('tank.refilling', refill) }
}
