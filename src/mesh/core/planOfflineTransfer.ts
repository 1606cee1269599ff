/*
 * Works out, without asking a node, whether a payment can be signed from the last known account
 * state, and builds the unsigned transaction. Checks run in a fixed order and the first that
 * blocks ends the plan, while warnings gather on the way. Amounts of payments still waiting are
 * taken off the balance first, and their number moves the nonce. tokenPaidBy() goes the other way
 * and reads a token amount back out of call data.
 */
import { decodeFunctionData, encodeFunctionData, erc20Abi, getAddress, isAddress } from 'viem'

import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import { MONAD_ACCOUNT_RESERVE } from '#core/chains/gasReserve.ts'
import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'

/** What the network last said about an account. */
export interface MeshSnapshot {
  readonly address: Hex
  readonly chainId: number
  /**
   * The nonce for the first waiting payment. With 12 here and two waiting, the new one gets 14.
   */
  readonly nonce: number
  readonly maxFeePerGas: bigint
  readonly maxPriorityFeePerGas: bigint
  readonly balanceWei: bigint
  /** As an account does for which others pay fees. Monad makes it keep 10 MON. */
  readonly runsCode?: boolean
  /** Milliseconds. */
  readonly at: number
}

export interface OfflinePlanInput {
  readonly snapshot: MeshSnapshot
  /** The sender's payments that wait ahead of this one, and the most that they can cost. */
  readonly pendingCount: number
  readonly pendingSpendWei: bigint
  /** What they pay in the same token. */
  readonly pendingTokenRaw?: bigint
  readonly to: string
  /** "native", or the token's contract. */
  readonly token: string
  readonly amountRaw: bigint
  /**
   * When undefined, the token balance isn't checked.
   */
  readonly tokenBalanceRaw?: bigint | undefined
  readonly nowMs: number
}

type BlockCode =
  | 'bad-address'
  | 'bad-amount'
  | 'snapshot-old'
  | 'bad-token'
  | 'insufficient-funds'
  | 'insufficient-gas'
  | 'insufficient-token'
  | 'reserve'
  | 'kept'

export type OfflineNote =
  | { readonly level: 'block'; readonly code: BlockCode }
  | { readonly level: 'warn'; readonly code: 'snapshot-stale' | 'self-send' | 'low-reserve' }
  | { readonly level: 'info'; readonly code: 'queued-behind' }

export interface OfflineTx {
  readonly type: 'eip1559'
  readonly chainId: number
  readonly to: Hex
  readonly value: bigint
  readonly data?: Hex
  readonly nonce: number
  readonly gas: bigint
  readonly maxFeePerGas: bigint
  readonly maxPriorityFeePerGas: bigint
}

export interface OfflinePlan {
  /** A blocked plan has the chain id only: there is nothing to sign. */
  readonly tx: OfflineTx | { readonly chainId: number; readonly to?: undefined }
  readonly feeCeilingWei: bigint
  /** A blocked plan ends with its one "block". */
  readonly notes: readonly OfflineNote[]
}

const STALE_MS = 24 * 3_600_000
/**
 * 14 days. Past one day there is a warning, past this a block; exactly at either limit the milder
 * outcome holds.
 */
const TOO_OLD_MS = 14 * STALE_MS
/**
 * Fixed gas limits, as there is no node to estimate them. They also set the fee ceiling.
 */
const GAS = { native: 60_000n, token: 150_000n }
/** Fees may rise for days before the payment reaches a node. */
const FEE_HEADROOM = 3n

export function planOfflineTransfer(input: OfflinePlanInput): OfflinePlan {
  const { snapshot, pendingCount, pendingSpendWei, pendingTokenRaw = 0n, token, amountRaw } = input
  const { tokenBalanceRaw } = input
  const { chainId } = snapshot
  const notes: OfflineNote[] = []
  // Reads notes when called, so warnings found earlier stay ahead of the block.
  const block = (code: BlockCode): OfflinePlan => ({
    tx: { chainId },
    feeCeilingWei: 0n,
    notes: [...notes, { level: 'block', code }],
  })

  // Not strict, so an address with wrong or missing checksum capitals passes; getAddress() then
  // writes them anew.
  if (!isAddress(input.to, { strict: false })) return block('bad-address')
  if (amountRaw <= 0n) return block('bad-amount')
  const ageMs = input.nowMs - snapshot.at
  if (ageMs > TOO_OLD_MS) return block('snapshot-old')
  if (ageMs > STALE_MS) notes.push({ level: 'warn', code: 'snapshot-stale' })
  const to = getAddress(input.to)
  const isSelf = to.toLowerCase() === snapshot.address.toLowerCase()
  if (isSelf) notes.push({ level: 'warn', code: 'self-send' })
  const isNative = token === 'native'
  if (!isNative && !isAddress(token, { strict: false })) return block('bad-token')

  const gas = isNative ? GAS.native : GAS.token
  const maxFeePerGas = snapshot.maxFeePerGas * FEE_HEADROOM
  // Without a fee the snapshot is of no use, and a ceiling of 0 would pass the balance check
  // below.
  if (maxFeePerGas <= 0n) return block('snapshot-old')
  const feeCeilingWei = gas * maxFeePerGas
  // What stays before this payment's own fee. It can go below zero, which the next check catches
  // because the ceiling is above zero. A token payment takes only its fee from this balance.
  const leftWei = snapshot.balanceWei - pendingSpendWei - (isNative ? amountRaw : 0n)
  if (feeCeilingWei > leftWei) return block(isNative ? 'insufficient-funds' : 'insufficient-gas')
  // With a balance of 9 and 5 already promised, paying 5 more needs 10 and is blocked.
  if (!isNative && tokenBalanceRaw !== undefined && amountRaw + pendingTokenRaw > tokenBalanceRaw)
    return block('insufficient-token')
  // Comes after the funds check, so the fee itself is covered here. Token payments skip it.
  if (isNative && chainId === MONAD_CHAIN_ID && leftWei < MONAD_ACCOUNT_RESERVE) {
    // A self-send gets past this one, but can still be stopped by the queue check below.
    if (snapshot.runsCode && !isSelf) return block('kept')
    if (pendingCount > 0) return block('reserve')
    notes.push({ level: 'warn', code: 'low-reserve' })
  }
  if (pendingCount > 0) notes.push({ level: 'info', code: 'queued-behind' })

  // Not tripled like the fee. It is capped below, since a tip above the maximum fee makes an
  // EIP-1559 transaction invalid.
  const tip = snapshot.maxPriorityFeePerGas
  const tx: OfflineTx = {
    type: 'eip1559',
    chainId,
    ...(isNative ? { to, value: amountRaw } : tokenCall(getAddress(token), to, amountRaw)),
    nonce: snapshot.nonce + pendingCount,
    gas,
    maxFeePerGas,
    maxPriorityFeePerGas: tip > maxFeePerGas ? maxFeePerGas : tip,
  }
  return { tx, feeCeilingWei, notes }
}

function tokenCall(token: Hex, to: Hex, amount: bigint) {
  const data = encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args: [to, amount] })
  // The transaction goes to the contract without native value; the real recipient is in the data
  // only.
  return { to: token, value: 0n, data }
}

interface Call {
  readonly to?: string | null | undefined
  readonly data?: Hex | undefined
}

/** What a transaction transfers of the token. */
export function tokenPaidBy({ to, data = '0x' }: Call, token: string): bigint {
  // Also 0 for a contract creation, which has no recipient.
  if (to?.toLowerCase() !== token.toLowerCase()) return 0n
  const call = attempt(() => decodeFunctionData({ abi: erc20Abi, data }))
  // Other ERC-20 calls, such as approve or transferFrom, count as 0, and so does data that can't
  // be decoded.
  return call?.functionName === 'transfer' ? call.args[1] : 0n
}
