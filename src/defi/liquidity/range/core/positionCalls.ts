import {
  type Address,
  concat,
  encodeAbiParameters,
  encodeFunctionData,
  type Hex,
  isAddressEqual,
  type Log,
  parseAbiParameters,
  parseEventLogs,
  toHex,
  zeroAddress,
} from 'viem'

import { V4_CONTRACTS } from '#config/deployment/liquidity.ts'

import { type Amounts, clampUint128 } from './liquidityMath.ts'
import type { PoolKey } from './poolKey.ts'
import type { TickRange } from './tickMath.ts'
import { POOL_KEY, POSITION_MANAGER_ABI } from './v4Abi.ts'

/** Each action's code and the types of its parameters. */
const POSITION_ACTIONS = {
  INCREASE_LIQUIDITY: [0x00, 'uint256, uint256, uint128, uint128, bytes'],
  DECREASE_LIQUIDITY: [0x01, 'uint256, uint256, uint128, uint128, bytes'],
  MINT_POSITION: [0x02, `${POOL_KEY}, int24, int24, uint256, uint128, uint128, address, bytes`],
  BURN_POSITION: [0x03, 'uint256, uint128, uint128, bytes'],
  SETTLE_PAIR: [0x0d, 'address, address'],
  TAKE_PAIR: [0x11, 'address, address, address'],
  CLOSE_CURRENCY: [0x12, 'address'],
  SWEEP: [0x14, 'address, address'],
} satisfies Record<string, [number, string]>

type PositionAction = readonly [keyof typeof POSITION_ACTIONS, ...unknown[]]

const NO_HOOK_DATA = '0x'

export interface PositionCall {
  readonly to: Address
  readonly data: Hex
  readonly value: bigint
}

export interface PositionChange {
  readonly key: PoolKey
  readonly owner: Address
  readonly liquidity: bigint
  /** The most that a deposit may take, or the least that a withdrawal must give. */
  readonly limits: Amounts
  readonly deadline: bigint
}

export function mintCall({ tickLower, tickUpper }: TickRange, change: PositionChange): PositionCall {
  const { key, liquidity, owner } = change
  return depositCall(change, [
    ['MINT_POSITION', key, tickLower, tickUpper, liquidity, ...limitsOf(change), owner, NO_HOOK_DATA],
    ['SETTLE_PAIR', key.currency0, key.currency1],
  ])
}

/** Uncollected fees count towards the deposit, so either currency may end up owed to the owner. */
export function increaseCall(tokenId: bigint, change: PositionChange): PositionCall {
  return depositCall(change, [
    ['INCREASE_LIQUIDITY', tokenId, change.liquidity, ...limitsOf(change), NO_HOOK_DATA],
    ['CLOSE_CURRENCY', change.key.currency0],
    ['CLOSE_CURRENCY', change.key.currency1],
  ])
}

/** Also pays out the fees; with a liquidity of 0, only those. */
export const decreaseCall = (tokenId: bigint, change: PositionChange): PositionCall =>
  withdrawalCall(change, ['DECREASE_LIQUIDITY', tokenId, change.liquidity, ...limitsOf(change), NO_HOOK_DATA])

export const burnCall = (tokenId: bigint, change: PositionChange): PositionCall =>
  withdrawalCall(change, ['BURN_POSITION', tokenId, ...limitsOf(change), NO_HOOK_DATA])

export function mintedTokenIds(logs: readonly Log[], owner: Address): bigint[] {
  const own = logs.filter(({ address }) => isAddressEqual(address, V4_CONTRACTS.positionManager))
  return parseEventLogs({ abi: POSITION_MANAGER_ABI, logs: own })
    .filter(({ args }) => args.from === zeroAddress && isAddressEqual(args.to, owner))
    .map(({ args }) => args.id)
}

const limitsOf = ({ limits }: PositionChange) => limits.map(clampUint128)

/** The coin is sent at its maximum, and what the pool doesn't take is swept back. */
function depositCall({ key, owner, limits, deadline }: PositionChange, actions: readonly PositionAction[]) {
  return key.currency0 === zeroAddress
    ? modifyLiquidities([...actions, ['SWEEP', zeroAddress, owner]], deadline, limits[0])
    : modifyLiquidities(actions, deadline)
}

function withdrawalCall({ key, owner, deadline }: PositionChange, action: PositionAction) {
  return modifyLiquidities([action, ['TAKE_PAIR', key.currency0, key.currency1, owner]], deadline)
}

function modifyLiquidities(actions: readonly PositionAction[], deadline: bigint, value = 0n): PositionCall {
  const unlockData = encodeAbiParameters(parseAbiParameters('bytes, bytes[]'), [
    concat(actions.map(([name]) => toHex(POSITION_ACTIONS[name][0], { size: 1 }))),
    actions.map(([name, ...values]) =>
      encodeAbiParameters(parseAbiParameters(POSITION_ACTIONS[name][1]), values),
    ),
  ])
  const data = encodeFunctionData({
    abi: POSITION_MANAGER_ABI,
    functionName: 'modifyLiquidities',
    args: [unlockData, deadline],
  })
  return { to: V4_CONTRACTS.positionManager, data, value }
}
