/*
 * Turns an account into the addresses and signers of its vault and its session key. The signers
 * hold no key themselves: each signature is a call to the keyring with the account's id, and for
 * the session key also a rotation number from the settings.
 */
import { useSettingsStore } from '#app/settings/settings.ts'
import type { EvmSigner } from '#chains/evm/evmSigner.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { EvmMethods } from '#keyring/protocol/evm.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { OnProgress } from '#lib/outcome.ts'

/** The main account. Its vault and its session keys are derived from it. */
export interface AgentOwner {
  readonly account: Pick<WalletAccount, 'id' | 'evmAddress' | 'kind'>
  readonly keyring: Pick<KeyringCalls, keyof EvmMethods>
  readonly onProgress?: OnProgress | undefined
  readonly timeoutMs?: number
}

export interface SessionSigner extends EvmSigner {
  readonly signDigest: (digest: Hex) => Promise<Hex>
}

/**
 * Rotations are stored under the lower-case address, so the lookup must lower it too. An account
 * without an entry is at rotation 0.
 */
export function sessionRotationOf(
  { evmAddress }: AgentOwner['account'],
  agent = useSettingsStore.getState().agent,
): number {
  return agent.sessionRotation[evmAddress.toLowerCase()] ?? 0
}

/**
 * The rotation is read once, when the signer is made. Its address and both ways to sign therefore
 * stay with one key, even if the setting changes during a batch.
 */
export async function agentSessionSigner(
  { account, keyring }: AgentOwner,
  rotation = sessionRotationOf(account),
): Promise<SessionSigner> {
  return {
    address: await keyring.agentSessionAddress(account.id, rotation),
    sign: (transaction) => keyring.agentSessionSignTransaction(account.id, rotation, transaction),
    signDigest: (digest) => keyring.agentSessionSignDigest(account.id, rotation, digest),
  }
}

export const vaultAddressOf = ({ account, keyring }: AgentOwner): Promise<Hex> =>
  keyring.agentVaultAddress(account.id)

export async function vaultSigner(owner: AgentOwner): Promise<EvmSigner> {
  const { account, keyring } = owner
  return {
    address: await vaultAddressOf(owner),
    sign: (transaction) => keyring.signVaultEvmTransaction(account.id, transaction),
  }
}
