/*
 * Describes the one Lens network in use: its contracts, its fee limits and the calls that an
 * account may make there. The selectors are computed from signatures when the module loads.
 */
import { parseAbi, toFunctionSelector } from 'viem'

import { lensContracts } from '#config/deployment/social.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

export interface LensDeployment {
  name: string
  chainId: number
  app: Hex | ''
  feed: Hex
  graph: Hex
  namespace: Hex
  /** What a persona's Lens account may call: the selectors of each contract, by its address in lower case. */
  targets: ReadonlyMap<string, readonly Hex[]>
  maxGas: bigint
  maxFeePerGas: bigint
}

/** A persona acts through the Lens account that it manages. */
export const LENS_ACCOUNT_ABI = parseAbi([
  'function executeTransaction(address target, uint256 value, bytes data)',
])

/**
 * Selectors hash the canonical signature, in which structs are written as bare tuples. Changing
 * one type or its order gives another selector, and the real call would then be refused.
 */
const PAIRS = '(bytes32,bytes)[]'
const RULES = `(address,bytes32,${PAIRS})[]`
const RULE_CHANGES = `(address,bytes32,(bool,${PAIRS}),(bytes4,bool,bool)[])[]`
const POST = `(address,string,uint256,uint256,uint256,${RULE_CHANGES},${PAIRS})`

const CREATE_POST = toFunctionSelector(`createPost(${POST},${PAIRS},${RULES},${RULES},${RULES})`)
const FOLLOW = toFunctionSelector(`follow(address,address,${PAIRS},${RULES},${RULES},${PAIRS})`)
const UNFOLLOW = toFunctionSelector(`unfollow(address,address,${PAIRS},${RULES})`)

/**
 * The two caps together limit the fee to 20,000,000 × 50 gwei = 10^18 wei.
 */
export const LENS_CHAIN: LensDeployment = {
  name: 'lens-chain',
  chainId: 232,
  ...lensContracts,
  targets: new Map([
    [lensContracts.feed.toLowerCase(), [CREATE_POST]],
    [lensContracts.graph.toLowerCase(), [FOLLOW, UNFOLLOW]],
  ]),
  maxGas: 20_000_000n,
  maxFeePerGas: 50_000_000_000n,
}

/**
 * The comparison is strict: the string '232' is refused like any foreign id.
 */
export function lensDeployment(chainId: unknown): LensDeployment {
  if (chainId !== LENS_CHAIN.chainId) throw new UserError('That is not a Lens network this wallet knows.')
  return LENS_CHAIN
}
