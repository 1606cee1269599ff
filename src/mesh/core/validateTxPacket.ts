/*
 * Decides whether a packet from another device may be relayed, and pulls out the facts about its
 * transaction. The packet's own expiry and chain are checked first, then the transaction is
 * parsed, held against the limits, and its sender recovered from the signature. Every refusal
 * throws a MeshError. Nothing here asks the network, so nonce and balance remain unchecked.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { type TransactionSerializable, keccak256, parseTransaction, serializeTransaction } from 'viem'
import { publicKeyToAddress } from 'viem/utils'

import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import { attempt } from '#lib/attempt.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'

import { MeshError } from './MeshError.ts'
import { KIND, MAX_LIFETIME_S, type MeshPacket } from './meshPacket.ts'

export interface ValidatedMeshTx {
  readonly hash: Hex
  readonly from: Hex
  readonly to: Hex
  readonly nonce: number
  readonly value: bigint
  readonly gas: bigint
  /** The value and the highest fee. */
  readonly spendWei: bigint
  readonly chainId: number
  readonly raw: Hex
}

const RELAYED_CHAINS = [MONAD_CHAIN_ID]
/**
 * Types beyond these, such as blob transactions, are refused.
 */
const RELAYED_TYPES: readonly unknown[] = ['legacy', 'eip2930', 'eip1559']
/**
 * Lets the sender's clock run up to ten minutes ahead when it used the full lifetime.
 */
const CLOCK_SLACK_S = 600
const MAX_GAS = 3_000_000n

/** What holds for packets of both kinds. */
export function assertRelayable(
  { expiry, chainId }: MeshPacket,
  nowS: number,
  chainIds: readonly number[] = RELAYED_CHAINS,
): void {
  // A packet that expires this very second is already too late.
  if (expiry <= nowS) throw new MeshError('expired', "this payment's relay window has passed")
  if (expiry > nowS + MAX_LIFETIME_S + CLOCK_SLACK_S)
    throw new MeshError('expiry', 'relay window is too long')
  if (!chainIds.includes(chainId)) throw new MeshError('chain', 'ZELVAR Mesh does not relay for that network')
}

export function validateTxPacket(
  packet: MeshPacket,
  nowS: number,
  chainIds?: readonly number[],
): ValidatedMeshTx {
  if (packet.kind !== KIND.tx) throw new MeshError('kind', 'not a transaction packet')
  assertRelayable(packet, nowS, chainIds)
  const raw = bytesTo0x(packet.body)
  const tx = attempt((): TransactionSerializable => parseTransaction(raw))
  if (!tx) throw new MeshError('tx', 'not a valid transaction')
  const { chainId, to, nonce, gas, value = 0n } = tx
  if (!RELAYED_TYPES.includes(tx.type)) throw new MeshError('type', 'that kind of transaction is not relayed')
  // A legacy transaction signed without a chain id stops here too, as undefined equals no packet's
  // chain.
  if (chainId !== packet.chainId)
    throw new MeshError('chain', 'transaction is for a different network than its packet says')
  // Parsing also succeeds for unsigned transactions.
  if (!tx.r || !tx.s) throw new MeshError('unsigned', 'transaction is not signed')
  if (!to) throw new MeshError('create', 'contract deployments are not relayed')
  if (nonce === undefined || gas === undefined) throw new MeshError('tx', 'transaction is incomplete')
  if (gas > MAX_GAS) throw new MeshError('gas', 'transaction asks for too much gas')
  const from = attempt(() => signerOf(tx))
  if (!from) throw new MeshError('signature', 'transaction signature is not valid')
  // A value of 5 with 60,000 gas at a maximum of 300 makes 18,000,005.
  const spendWei = value + gas * (tx.maxFeePerGas ?? tx.gasPrice ?? 0n)
  // Hashes the signed bytes as they came, which gives the transaction's hash on the chain.
  return { hash: keccak256(raw), from, to, nonce, value, gas, spendWei, chainId, raw }
}

/** viem's own recovery downloads its curve on first use, which a device without a network can't. */
function signerOf({ r = '0x0', s = '0x0', v: _, yParity, ...unsigned }: TransactionSerializable): Hex {
  // The signature fields are taken out above, because the sender signed the serialization without
  // them. Leaving them in would give another digest and so another address.
  const digest = keccak256(serializeTransaction(unsigned as TransactionSerializable), 'bytes')
  const key = new secp256k1.Signature(BigInt(r), BigInt(s), yParity).recoverPublicKey(digest)
  // The address is derived from the uncompressed key, hence false.
  return publicKeyToAddress(bytesTo0x(key.toBytes(false)))
}
