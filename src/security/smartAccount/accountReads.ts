// An account's state on Monad, always read afresh.

import { getAddress } from 'viem'
import { getBlock, getCode, readContract } from 'viem/actions'

import { monadPublicClient } from '#chains/evm/monad.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { type P256Key, PASSKEY_ACCOUNT_ABI as abi, type PasskeyVersion } from './core/accountAbi.ts'
import { isPasskeyDelegated, PASSKEY_ACCOUNT_V2, passkeyVersionOfCode } from './passkeyDelegation.ts'

export interface AccountPasskey extends P256Key {
  readonly keyId: Hex
  readonly addedAtMs: number
}

export const readCode = async (address: string, client = monadPublicClient()): Promise<Hex | undefined> =>
  getCode(client, { address: getAddress(address) })

/** Throws when the code can't be read: that is not version 0. */
export const passkeyAccountVersion = async (
  address: string,
  client = monadPublicClient(),
): Promise<PasskeyVersion | 0> => passkeyVersionOfCode(await readCode(address, client))

/** Throws when the code can't be read: that is not "no". */
export const isPasskeyAccount = async (address: string): Promise<boolean> =>
  isPasskeyDelegated(await readCode(address))

/** Whether the contract is deployed. Throws when that can't be read. */
export const passkeyAccountAvailable = async (): Promise<boolean> =>
  (await readCode(PASSKEY_ACCOUNT_V2)) !== undefined

export async function readAccountPasskeys(address: Hex): Promise<AccountPasskey[]> {
  const [ids, keys] = await readContract(monadPublicClient(), { address, abi, functionName: 'passkeys' })
  return keys.flatMap(({ x, y, addedAt }, i) => {
    const keyId = ids[i]
    return keyId ? [{ keyId, x, y, addedAtMs: Number(addedAt) * 1000 }] : []
  })
}

export const readPasskeyNonce = (
  address: Hex,
  blockNumber?: bigint,
  client = monadPublicClient(),
): Promise<bigint> => readContract(client, { address, abi, functionName: 'nonce', blockNumber })

export const readEnrolNonce = (address: Hex): Promise<bigint> =>
  readContract(monadPublicClient(), { address, abi, functionName: 'enrolNonce' })

/** The latest block, with its time in seconds. */
export async function readHead(client = monadPublicClient()): Promise<{ block: bigint; time: number }> {
  const { number, timestamp } = await getBlock(client)
  return { block: number, time: Number(timestamp) }
}
