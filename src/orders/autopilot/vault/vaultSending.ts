import { zeroAddress } from 'viem'
import { estimateGas } from 'viem/actions'

import type { EvmSigner } from '#chains/evm/evmSigner.ts'
import { type EvmCall, PLAIN_TRANSFER_GAS } from '#chains/evm/examineCall.ts'
import type { EvmOutcome, WithReceipt } from '#chains/evm/followCall.ts'
import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import { feeCap, networkFees, transactionFees } from '#chains/evm/networkFees.ts'
import { type CallOptions, sendCall } from '#chains/evm/sendCall.ts'
import { evmStep } from '#chains/evm/sendCalls.ts'
import type { PaidOut } from '#chains/payments.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { type JobOutcome, runJob } from '#lib/runJob.ts'
import { readWei } from '#orders/autopilot/monad.ts'
import { type AgentOwner, vaultAddressOf, vaultSigner } from '#orders/autopilot/session/agentKeys.ts'
import { autopilotT as t } from '#orders/autopilot/texts.ts'
import { type Call, encodeExecute } from '#security/smartAccount/core/accountAbi.ts'
import { PASSKEY_ACCOUNT_V2 } from '#security/smartAccount/passkeyDelegation.ts'

export type VaultOutcome = JobOutcome<WithReceipt>

export function sendAs(
  { onProgress, timeoutMs }: AgentOwner,
  signer: EvmSigner,
  call: EvmCall,
  options?: CallOptions,
): Promise<EvmOutcome> {
  return sendCall({
    chain: monad(),
    signer,
    call,
    onProgress,
    ...(timeoutMs !== undefined && { timeoutMs }),
    ...options,
  })
}

export async function sendFromVault(
  owner: AgentOwner,
  call: EvmCall,
  options?: CallOptions,
): Promise<EvmOutcome> {
  const words = {
    preparing: options?.authorizationList && t('pointing'),
    signing: t('signingWithVault'),
  }
  const onProgress: OnProgress = (progress) => {
    const { step } = progress
    const doing = step === 'preparing' || step === 'signing' ? words[step] : undefined
    owner.onProgress?.({ ...progress, ...(doing && { doing }) })
  }
  return sendAs({ ...owner, onProgress }, await vaultSigner(owner), call, options)
}

/** With `pointingGas`, the same transaction first points the vault at the account contract, so it can't be estimated. */
export async function executeOnVault(
  owner: AgentOwner,
  calls: readonly Call[],
  pointingGas?: bigint,
): Promise<EvmOutcome> {
  const call = { to: await vaultAddressOf(owner), data: encodeExecute(calls) }
  if (pointingGas === undefined) return sendFromVault(owner, call)
  const authorizationList = (nonce: number) =>
    owner.keyring.signVaultAuthorization(owner.account.id, PASSKEY_ACCOUNT_V2, MONAD_CHAIN_ID, nonce)
  return sendFromVault(owner, { ...call, gas: pointingGas }, { authorizationList })
}

/** Takes the account contract off the vault. Sessions end with it, and arming the vault puts it back. */
export async function makeVaultPlain(owner: AgentOwner): Promise<EvmOutcome> {
  const authorizationList = (nonce: number) =>
    owner.keyring.signVaultAuthorization(owner.account.id, zeroAddress, MONAD_CHAIN_ID, nonce)
  // With fixed gas it isn't tried against the contract that it removes.
  return sendFromVault(owner, { to: await vaultAddressOf(owner), gas: 130_000n }, { authorizationList })
}

/** Remembered until its end is known, so that it isn't paid again after a reload. */
export function sendFromMain(
  { account, keyring, onProgress, timeoutMs }: AgentOwner,
  call: EvmCall,
  to: Hex,
  paid: Pick<PaidOut, 'coin' | 'amount'>,
): Promise<VaultOutcome> {
  const sender = { chain: monad(), account, keyring, ...(timeoutMs !== undefined && { timeoutMs }) }
  return runJob(
    [
      evmStep(sender, {
        once: 'defi',
        record: { ...paid, to, use: 'deposit' },
        label: t('fromMain'),
        call,
      }),
    ],
    { onProgress },
  )
}

/** All MON of `from` less the fee, or nothing when that isn't worth the fee. A delegated recipient runs code to receive. */
export async function emptyingCall(from: Hex, to: Hex): Promise<EvmCall | undefined> {
  const [balance, fees] = await Promise.all([readWei(from), networkFees(monadPublicClient())])
  if (balance <= 2n * PLAIN_TRANSFER_GAS * feeCap(fees)) return undefined
  const estimate = await estimateGas(monadPublicClient(), { account: from, to, value: 1n, prepare: false })
  const gas = estimate <= PLAIN_TRANSFER_GAS ? PLAIN_TRANSFER_GAS : (estimate * 6n) / 5n
  const value = balance - gas * feeCap(fees)
  return value > 0n ? { to, value, gas, ...transactionFees(fees) } : undefined
}
