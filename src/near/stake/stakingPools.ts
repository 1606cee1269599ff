import type { NearValidator } from '#chains/near/getNearValidators.ts'
import { nearKeys } from '#config/storageKeys/near.ts'
import { readLocalList } from '#lib/localList.ts'

const STAKING_POOL = /^([a-z0-9][a-z0-9_-]*)\.pool(?:v1)?\.near$/

export const isStakingPoolId = (id: unknown): id is string => typeof id === 'string' && STAKING_POOL.test(id)

export const poolDisplayName = (poolId: string): string => poolId.replace(STAKING_POOL, '$1')

/** The validators that take stake, the largest first. */
export function rankValidators(validators: readonly NearValidator[], search = ''): NearValidator[] {
  const wanted = search.trim().toLowerCase()
  return validators
    .filter(({ accountId, slashed }) => isStakingPoolId(accountId) && !slashed && accountId.includes(wanted))
    .toSorted((a, b) => Number(b.stake - a.stake) || (a.accountId < b.accountId ? -1 : 1))
}

/** In percent. */
export function validatorUptime(validator: NearValidator): number | undefined {
  const { producedChunks, expectedChunks, producedBlocks, expectedBlocks } = validator
  if (expectedChunks > 0) return (100 * producedChunks) / expectedChunks
  return expectedBlocks > 0 ? (100 * producedBlocks) / expectedBlocks : undefined
}

/** The indexer learns of a new stake only later. */
export function savedStakingPools(accountId: string): string[] {
  return readLocalList(nearKeys.pools + accountId).filter(isStakingPoolId)
}
