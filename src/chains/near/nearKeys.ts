import { classifyNearKeys, type NearKeys } from '#core/chains/near/classifyNearKeys.ts'
import { NEAR_MLDSA_SIGNATURE_GAS } from '#core/chains/near/nearCosts.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { base58ToBytes, bytesToBase58 } from '#lib/encoding/base58.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import { getNearAccessKey, getNearAccessKeyList, nearAccountExists } from './nearAccountReads.ts'
import { NearUnknownAccessKey, NearUnknownAccount } from './nearErrors.ts'
import { nearT as t } from './texts.ts'

export interface NearPayer {
  readonly account: Pick<WalletAccount, 'id' | 'nearAddress'>
  readonly keyring: Pick<KeyringCalls, 'nearPqPublicKey' | 'signNearTx' | 'signNearKeyChange'>
  readonly fetch?: Fetch | undefined
}

export type NearKeyChoice = 'classic' | 'quantum'

export interface NearWalletKeys {
  readonly classic: Uint8Array
  readonly classicStr: string
  readonly quantum: Uint8Array
  readonly quantumStr: string
  readonly quantumHandleStr: string
}

export interface NearSigningKey {
  readonly signerId: string
  readonly key: NearKeyChoice
  readonly publicKey: Uint8Array
  /** The next one by the last final block. */
  readonly nonce: bigint
  readonly blockHash: Uint8Array
  readonly signatureGas: bigint
}

export interface NearKeyStatus extends NearKeys {
  readonly own: NearWalletKeys
}

const MISSING_KEY = { classic: 'noClassicKey', quantum: 'noQuantumKey', either: 'noKey' } as const

export const nearUnfundedMessage = (): string => t('unfunded')

export function nearAddressOf({ nearAddress }: NearPayer['account']): string {
  if (!nearAddress) throw new UserError(t('noAddress'))
  return nearAddress
}

/** The public halves. The key ring keeps the ML-DSA key once it has derived it. */
export async function nearWalletKeys({ account, keyring }: NearPayer): Promise<NearWalletKeys> {
  const accountId = nearAddressOf(account)
  const quantum = await keyring.nearPqPublicKey(account.id)
  if (quantum.accountId !== accountId) throw new UserError(t('listChanged'))
  return {
    ...classicKeyOf(accountId),
    quantum: base58ToBytes(quantum.publicKeyB58),
    quantumStr: `ml-dsa-65:${quantum.publicKeyB58}`,
    quantumHandleStr: `ml-dsa-65-hash:${quantum.handleB58}`,
  }
}

/** A key of the wallet that is on the account; without a preference the classic one first, which costs less. */
export async function pickNearSigningKey(
  payer: NearPayer,
  preference?: NearKeyChoice,
): Promise<NearSigningKey> {
  const signerId = nearAddressOf(payer.account)
  if (preference !== 'quantum') {
    const { classic, classicStr } = classicKeyOf(signerId)
    const found = await findKey(signerId, classicStr, payer.fetch)
    if (found) return { ...found, key: 'classic', publicKey: classic, signatureGas: 0n }
  }
  if (preference !== 'classic') {
    const { quantum, quantumStr } = await nearWalletKeys(payer)
    const found = await findKey(signerId, quantumStr, payer.fetch)
    if (found) return { ...found, key: 'quantum', publicKey: quantum, signatureGas: NEAR_MLDSA_SIGNATURE_GAS }
  }
  if (!(await nearAccountExists(signerId, payer.fetch)))
    throw new UserError(nearUnfundedMessage(), { code: 'near-unfunded' })
  throw new UserError(t(MISSING_KEY[preference ?? 'either']), { code: 'near-key-missing' })
}

export async function nearKeyStatus(payer: NearPayer): Promise<NearKeyStatus> {
  const own = await nearWalletKeys(payer)
  const { nearAddress } = payer.account
  const exists = await nearAccountExists(nearAddress, payer.fetch)
  return { ...classifyNearKeys(exists ? await getNearAccessKeyList(nearAddress, payer.fetch) : [], own), own }
}

/** An implicit account is named after its first key. */
function classicKeyOf(accountId: string) {
  const classic = hexToBytes(accountId)
  return { classic, classicStr: `ed25519:${bytesToBase58(classic)}` }
}

/** Undefined only when a node says that the key is absent: silence must not read as "your key is gone". */
async function findKey(signerId: string, publicKey: string, fetch: Fetch | undefined) {
  try {
    const { nonce, blockHash } = await getNearAccessKey(signerId, publicKey, fetch)
    return { signerId, nonce: nonce + 1n, blockHash: base58ToBytes(blockHash) }
  } catch (error) {
    if (error instanceof NearUnknownAccessKey || error instanceof NearUnknownAccount) return undefined
    throw new UserError(t('noAnswer'), { code: 'near-unreachable', cause: error })
  }
}
