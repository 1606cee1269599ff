import { getAddress } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Done } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import {
  type AgentOwner,
  agentSessionSigner,
  sessionRotationOf,
} from '#orders/autopilot/session/agentKeys.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'
import type { Call } from '#security/smartAccount/core/accountAbi.ts'
import { encodeRevokeSession, sessionAbiFor } from '#security/smartAccount/core/sessionAbi.ts'

import { returnGasTanks } from './gasTank.ts'
import { readAgentVaultStatus } from './readAgentVaultStatus.ts'
import { executeOnVault } from './vaultSending.ts'
import { changeAgent, type Ended, settleVaultReceipt, whenLanded } from './whenLanded.ts'

export interface Revoked {
  readonly revokeTx: string
  /** The return of the gas tank. */
  readonly sweepTx: string | null
}

const revoking = (holder: Hex, signer: Hex): Call => ({
  to: holder,
  value: 0n,
  data: encodeRevokeSession(signer),
})

/** Ends every session of the vault, also one that another device granted to a key of another rotation. */
export async function revokeAgentVault(owner: AgentOwner): Promise<Ended<Revoked>> {
  const { account } = owner
  const { vault, signer, version } = await readAgentVaultStatus(owner)
  const rotation = sessionRotationOf(account)
  if (version === 0) throw new UserError(t('neverArmed'))
  const granted = await readContract(monadPublicClient(), {
    address: vault,
    abi: sessionAbiFor(version),
    functionName: 'sessionSigners',
  })
  const calls = [...new Set([signer, ...granted].map((one) => getAddress(one)))].map((one) =>
    revoking(vault, one),
  )

  return whenLanded<Done, Revoked>(await executeOnVault(owner, calls), async ({ hash }) => {
    await changeAgent((agent) => ({
      autopilot: false,
      sessionRotation: {
        ...agent.sessionRotation,
        [account.evmAddress.toLowerCase()]: Math.max(rotation + 1, sessionRotationOf(account, agent)),
      },
    }))
    await settleVaultReceipt(hash, "Revoked the agent's session on the vault")
    // What doesn't come back now is offered again by `strandedGasTanks`.
    const returned = await returnGasTanks(owner, [rotation])
    return { revokeTx: hash, sweepTx: (returned.is === 'done' && returned.hash) || null }
  })
}

export async function revokeLegacySession(owner: AgentOwner): Promise<EvmOutcome> {
  const { address } = await agentSessionSigner(owner)
  return sendCall({ ...owner, chain: monad(), call: revoking(owner.account.evmAddress as Hex, address) })
}
