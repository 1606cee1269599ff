import { parseEther, size } from 'viem'

import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { mayLand } from '#chains/evm/nextNonce.ts'
import type { Done } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { inMon } from '#orders/autopilot/monad.ts'
import type { AgentOwner } from '#orders/autopilot/session/agentKeys.ts'
import { buildSessionPolicy, type PolicyOptions } from '#orders/autopilot/session/buildSessionPolicy.ts'
import { REFILL_WEI, VAULT_MON_RESERVE } from '#orders/autopilot/session/gasTankAdvice.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'
import { passkeyAccountAvailable, readCode } from '#security/smartAccount/accountReads.ts'
import type { Call } from '#security/smartAccount/core/accountAbi.ts'
import { encodeGrantSession } from '#security/smartAccount/core/sessionAbi.ts'

import { readAgentVaultStatus } from './readAgentVaultStatus.ts'
import { executeOnVault } from './vaultSending.ts'
import { changeAgent, type Ended, settleVaultReceipt, whenLanded } from './whenLanded.ts'

const LEAST_FEE_WEI = parseEther('0.05')
/** To fill the gas tank, the vault must hold that beside what it has to keep. */
const TANK_NEEDS_WEI = REFILL_WEI + VAULT_MON_RESERVE
export const LEAST_TO_ARM_WEI = TANK_NEEDS_WEI + LEAST_FEE_WEI

const POINTING_GAS = 400_000n
/** A grant is stored word for word. */
const GAS_PER_WORD = 28_000n

/** The MON that the vault must hold to be armed at today's fees. */
export async function armingNeed(owner: AgentOwner): Promise<bigint> {
  return (await planArming(owner, 1, {})).needed
}

async function planArming(owner: AgentOwner, days: number, options: PolicyOptions) {
  const { vault, signer, version, tankLow, vaultWei } = await readAgentVaultStatus(owner)
  const [code, isDeployed, fees] = await Promise.all([
    readCode(vault),
    passkeyAccountAvailable(),
    networkFees(monadPublicClient()),
  ])
  if (code && version === 0) throw new UserError(t('otherContract'))
  // A call to an address without code succeeds and does nothing.
  if (!isDeployed) throw new UserError(t('notAvailable'))

  const policy = buildSessionPolicy({
    ...options,
    mainAddress: owner.account.evmAddress,
    vault,
    sessionSigner: signer,
    days,
  })
  const grant: Call = { to: vault, value: 0n, data: encodeGrantSession(signer, policy) }
  const gas = POINTING_GAS + (BigInt(size(grant.data)) / 32n) * GAS_PER_WORD
  const fee = gas * feeCap(fees)
  const needed = (tankLow ? TANK_NEEDS_WEI : 0n) + (fee > LEAST_FEE_WEI ? fee : LEAST_FEE_WEI)
  const calls: Call[] = tankLow ? [grant, { to: signer, value: REFILL_WEI, data: '0x' }] : [grant]
  return { calls, gas: version === 2 ? undefined : gas, needed, vaultWei, vault, signer }
}

/** Rounded up, so that funding it is enough. */
export const neededMonText = (wei: bigint): string => (Math.ceil(inMon(wei * 100n)) / 100).toFixed(2)

/** Grants the session key its policy, and fills its gas tank if that is low. */
export async function armAgentVault(
  owner: AgentOwner,
  days: number,
  options: PolicyOptions = {},
): Promise<Ended<string>> {
  const { calls, gas, needed, vaultWei, vault, signer } = await planArming(owner, days, options)
  if (vaultWei < needed) throw new UserError(t('needsMon', { mon: neededMonText(needed) }))
  // An arming sent before a reload may still land, and its fee would be paid twice.
  const key = signer.slice(2).toLowerCase()
  if (await mayLand(monad(), vault, (signed) => signed.includes(key)))
    throw new UserError(t('earlierOpen'), { code: 'earlier-open' })
  return whenLanded<Done, string>(await executeOnVault(owner, calls, gas), async ({ hash }) => {
    await changeAgent(() => ({ autopilot: true, vaultEnabled: true }))
    return settleVaultReceipt(hash, `Vault armed for ${days} day${days === 1 ? '' : 's'}`)
  })
}
