import type { NearAccessKeyInfo } from '#core/chains/near/classifyNearKeys.ts'
import { NEAR_DECIMALS, NEAR_STORAGE_BYTE_YOCTO } from '#core/chains/near/nearCosts.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { NearUnknownAccessKey, NearUnknownAccount } from './nearErrors.ts'
import { nearQuery } from './nearRpc.ts'
import { nearT as t } from './texts.ts'

export interface NearBalance {
  /** `spendableYocto` and `totalYocto` in NEAR, for showing. */
  readonly amount: number
  readonly total: number
  readonly spendableYocto: bigint
  readonly totalYocto: bigint
  /** The validator stake and the reserve for the account's storage. */
  readonly lockedYocto: bigint
  readonly exists: boolean
  /** False when no node answered: the zeros then mean nothing. */
  readonly available: boolean
}

/** Never throws. */
export async function getNearBalance(accountId: string, fetch?: Fetch): Promise<NearBalance> {
  try {
    return await nearQuery('view_account', { account_id: accountId }, readAccount, fetch)
  } catch (error) {
    return { ...balanceOf(0n, 0n), exists: false, available: error instanceof NearUnknownAccount }
  }
}

/** The balance for whatever decides by it: throws when NEAR could not be read. */
export async function readNearBalance(accountId: string, fetch?: Fetch): Promise<NearBalance> {
  const balance = await getNearBalance(accountId, fetch)
  if (!balance.available) throw new UserError(t('noAnswer'), { code: 'near-unreachable' })
  return balance
}

export async function nearAccountExists(accountId: string, fetch?: Fetch): Promise<boolean> {
  return (await readNearBalance(accountId, fetch)).exists
}

function readAccount({ amount, locked, storage_usage }: Record<string, unknown>): NearBalance {
  const [total, staked, bytes] = [amount, locked, storage_usage].map(asUnits)
  if (total === undefined || staked === undefined || bytes === undefined)
    throw new TypeError('NEAR RPC: unreadable account')
  return balanceOf(total, staked + bytes * NEAR_STORAGE_BYTE_YOCTO)
}

function balanceOf(totalYocto: bigint, lockedYocto: bigint): NearBalance {
  const spendableYocto = totalYocto > lockedYocto ? totalYocto - lockedYocto : 0n
  return {
    amount: displayNumber(spendableYocto, NEAR_DECIMALS),
    total: displayNumber(totalYocto, NEAR_DECIMALS),
    spendableYocto,
    totalYocto,
    lockedYocto,
    exists: true,
    available: true,
  }
}

export interface NearAccessKey {
  readonly nonce: bigint
  /** Base58. */
  readonly blockHash: string
  readonly blockHeight: number
}

/** `publicKey` is an "ml-dsa-65:" text, or an ed25519 key with or without its prefix. */
export function getNearAccessKey(
  accountId: string,
  publicKey: string,
  fetch?: Fetch,
): Promise<NearAccessKey> {
  const key = /^(?:ml-dsa-65|ed25519):/.test(publicKey) ? publicKey : `ed25519:${publicKey}`
  return nearQuery('view_access_key', { account_id: accountId, public_key: key }, readAccessKey, fetch)
}

function readAccessKey(answer: Record<string, unknown>): NearAccessKey {
  const error = asText(answer['error'])
  if (/does not exist/i.test(error)) throw new NearUnknownAccessKey()
  const nonce = asUnits(answer['nonce'])
  const blockHash = asText(answer['block_hash'])
  if (error || nonce === undefined || !blockHash) throw new Error(error || 'NEAR RPC: no access-key nonce')
  return { nonce, blockHash, blockHeight: asNumber(answer['block_height']) ?? 0 }
}

export function getNearAccessKeyList(accountId: string, fetch?: Fetch): Promise<NearAccessKeyInfo[]> {
  return nearQuery('view_access_key_list', { account_id: accountId }, readKeyList, fetch)
}

function readKeyList({ error, keys }: Record<string, unknown>): NearAccessKeyInfo[] {
  if (/does not exist/i.test(asText(error))) throw new NearUnknownAccount()
  if (!Array.isArray(keys)) throw new Error(asText(error) || 'NEAR RPC: no access keys')
  return keys.map(asRecord).map(({ public_key, access_key }) => ({
    publicKey: asText(public_key),
    ...readPermission(asRecord(access_key)['permission']),
  }))
}

function readPermission(permission: unknown): Omit<NearAccessKeyInfo, 'publicKey'> {
  if (permission === 'FullAccess') return { fullAccess: true, methodNames: [] }
  const calls = asRecord(permission)['FunctionCall']
  if (!isRecord(calls)) return { fullAccess: true, methodNames: [], unknownPermission: true }
  const receiverId = asText(calls['receiver_id'])
  const allowance = asUnits(calls['allowance'])
  return {
    fullAccess: false,
    methodNames: asList(calls['method_names']).map(asText),
    ...(receiverId && { receiverId }),
    ...(allowance !== undefined && { allowance }),
  }
}
