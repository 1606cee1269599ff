import { Point, poseidonHashMany } from '@scure/starknet'

import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { starknetSelector } from './starknetSelector.ts'

// Transactions of the third version, which name the most that each resource may cost.

export interface StarknetResourceBound {
  maxAmount: bigint
  /** Fri. */
  maxPricePerUnit: bigint
}

export interface StarknetResourceBounds {
  l1Gas: StarknetResourceBound
  l2Gas: StarknetResourceBound
  l1DataGas: StarknetResourceBound
}

export interface StarknetCall {
  to: string
  entrypoint: string
  /** Numbers as text. */
  calldata: readonly string[]
}

interface TransactionHead {
  /** The address of the account that pays and signs. */
  address: string
  chainId: string
  nonce: bigint
  resourceBounds: StarknetResourceBounds
}

const VERSION = 3n
const NO_TIP = 0n
/** Both the nonce and the fee are kept on the first layer. */
const DATA_AVAILABILITY = 0n

/** How an account is told to make these calls in turn. */
export function encodeStarknetCalls(calls: readonly StarknetCall[]): bigint[] {
  const parts = calls.map(({ to, entrypoint, calldata }) => [
    toFelt(to),
    starknetSelector(entrypoint),
    BigInt(calldata.length),
    ...calldata.map(toFelt),
  ])
  return [BigInt(calls.length), ...parts.flat()]
}

export function starknetInvokeHash(head: TransactionHead, calldata: readonly bigint[]): bigint {
  const deploymentData = poseidonHashMany([])
  return poseidonHashMany([...hashedHead('invoke', head), deploymentData, poseidonHashMany([...calldata])])
}

export interface StarknetDeployment {
  classHash: string
  salt: bigint
  constructorCalldata: readonly bigint[]
}

export function starknetDeployHash(head: TransactionHead, deployment: StarknetDeployment): bigint {
  return poseidonHashMany([
    ...hashedHead('deploy_account', head),
    poseidonHashMany([...deployment.constructorCalldata]),
    toFelt(deployment.classHash),
    deployment.salt,
  ])
}

function hashedHead(kind: string, { address, chainId, nonce, resourceBounds }: TransactionHead): bigint[] {
  const { l1Gas, l2Gas, l1DataGas } = resourceBounds
  const fee = [NO_TIP, bound('L1_GAS', l1Gas), bound('L2_GAS', l2Gas), bound('L1_DATA', l1DataGas)]
  const paymasterData = poseidonHashMany([])
  return [
    nameNumber(kind),
    VERSION,
    toFelt(address),
    poseidonHashMany(fee),
    paymasterData,
    toFelt(chainId),
    toFelt(nonce),
    DATA_AVAILABILITY,
  ]
}

function bound(name: string, { maxAmount, maxPricePerUnit }: StarknetResourceBound): bigint {
  if (!fits(maxAmount, 64n) || !fits(maxPricePerUnit, 128n)) throw new Error('Resource bound out of range')
  return (nameNumber(name) << 192n) | (maxAmount << 128n) | maxPricePerUnit
}

function fits(value: bigint, bits: bigint): boolean {
  return value >= 0n && value >> bits === 0n
}

function nameNumber(name: string): bigint {
  return fromBigEndian(utf8ToBytes(name))
}

/** A number of the field that Starknet calculates in, from a decimal or "0x" text. */
export function toFelt(value: string | bigint): bigint {
  const felt = BigInt(value)
  // An empty text would count as 0.
  if (felt < 0n || felt >= Point.Fp.ORDER || value === '') throw new Error('Value is not a Starknet felt')
  return felt
}
