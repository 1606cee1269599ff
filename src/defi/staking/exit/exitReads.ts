import { concat, encodeFunctionData, pad, toHex } from 'viem'
import { call, readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { decodeRevert } from '#chains/evm/revertReason.ts'
import { stakedTokens } from '#config/deployment/yields.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { ERC4626_ABI } from '#defi/staking/core/directDeposit.ts'
import {
  APRMON_EXIT_ABI,
  GMON_EXIT_ABI,
  GMON_REQUEST_SELECTOR,
  SHMON_EXIT_ABI,
} from '#defi/staking/core/exitAbis.ts'
import {
  type AprmonRequest,
  type ExitPositions,
  feeSplit,
  type GmonRequest,
  instantExitQuote,
  pickUnixTime,
  rayToPercent,
  type ShmonPool,
  type ShmonRequest,
  wadToFraction,
} from '#defi/staking/core/exits.ts'
import type { Hex } from '#lib/encoding/hex.ts'

const SHMON = { address: stakedTokens.shMON, abi: SHMON_EXIT_ABI }
const APRMON = { address: stakedTokens.aprMON, abi: APRMON_EXIT_ABI }
const GMON = { address: stakedTokens.gMON, abi: GMON_EXIT_ABI }

const PAGE = 200n
/** More than any person makes: a node that says otherwise must not keep the wallet reading. */
const MOST_REQUESTS = 20_000n

const worthOf = (chain: ChainDescriptor, address: Hex, shares: bigint) =>
  readContract(evmClient(chain), {
    abi: ERC4626_ABI,
    address,
    functionName: 'convertToAssets',
    args: [shares],
  })

/** Never throws: each token is read, or fails, by itself. */
export async function readExitPositions(chain: ChainDescriptor, owner: Hex): Promise<ExitPositions> {
  const read = async (address: Hex) => {
    const shares = await readContract(evmClient(chain), {
      abi: ERC4626_ABI,
      address,
      functionName: 'balanceOf',
      args: [owner],
    })
    return { shares, assets: shares === 0n ? 0n : await worthOf(chain, address, shares) }
  }
  const [shMON, aprMON, gMON] = await Promise.all(
    [SHMON, APRMON, GMON].map(({ address }) => read(address).catch(() => undefined)),
  )
  return { shMON, aprMON, gMON }
}

export async function readShmonPool(chain: ChainDescriptor): Promise<ShmonPool> {
  const client = evmClient(chain)
  const [[, , available, utilization], rate] = await Promise.all([
    readContract(client, { ...SHMON, functionName: 'getAtomicPoolUtilization' }),
    readContract(client, { ...SHMON, functionName: 'getCurrentUnstakeFeeRateRay' }),
  ])
  return { available, utilization: wadToFraction(utilization), feePct: rayToPercent(rate) }
}

export async function quoteShmonInstant(chain: ChainDescriptor, shares: bigint) {
  const [amounts, { available }] = await Promise.all([
    readContract(evmClient(chain), { ...SHMON, functionName: 'previewRedeemDetailed', args: [shares] }),
    readShmonPool(chain),
  ])
  return instantExitQuote(amounts, available)
}

export function previewShmonUnstake(chain: ChainDescriptor, shares: bigint): Promise<bigint> {
  return readContract(evmClient(chain), { ...SHMON, functionName: 'previewUnstake', args: [shares] })
}

export async function readShmonRequest(chain: ChainDescriptor, owner: Hex): Promise<ShmonRequest> {
  const client = evmClient(chain)
  const [amountMon, epoch] = await readContract(client, {
    ...SHMON,
    functionName: 'getUnstakeRequest',
    args: [owner],
  })
  const request = { amountMon, completionEpoch: Number(epoch) }
  if (amountMon === 0n) return { ...request, canComplete: false }
  try {
    const data = encodeFunctionData({ abi: SHMON.abi, functionName: 'completeUnstake' })
    await call(client, { account: owner, to: SHMON.address, data })
    return { ...request, canComplete: true }
  } catch (error) {
    if (!decodeRevert(error)) throw error
    return { ...request, canComplete: false }
  }
}

/** Claimed requests stay in the vault's list, so the open ones are usually on its last page. */
export async function readAprmonRequests(chain: ChainDescriptor, owner: Hex): Promise<AprmonRequest[]> {
  const client = evmClient(chain)
  const count = await readContract(client, {
    ...APRMON,
    functionName: 'getUserRequestDataCount',
    args: [owner],
  })
  if (count > MOST_REQUESTS) throw new RangeError(`aprMON reports ${count} requests`)
  const requests: AprmonRequest[] = []
  for (let start = 0n; start < count; start += PAGE) {
    const args = [owner, start, count - start < PAGE ? count - start : PAGE] as const
    for (const one of await readContract(client, { ...APRMON, functionName: 'getUserRequestData', args }))
      requests.push({ ...one, timestamp: Number(one.timestamp), unlockEpoch: Number(one.unlockEpoch) })
  }
  return requests
}

export async function readGmonRequest(chain: ChainDescriptor, owner: Hex): Promise<GmonRequest> {
  const client = evmClient(chain)
  const requestId = await readContract(client, { ...GMON, functionName: 'ownerRequestId', args: [owner] })
  if (requestId === 0n) return { requestId, pendingShares: 0n, claimableShares: 0n, requestedAt: 0 }
  const args = [requestId, owner] as const
  const data = concat([
    GMON_REQUEST_SELECTOR,
    toHex(requestId, { size: 32 }),
    pad(owner.toLowerCase() as Hex),
  ])
  const [pendingShares, claimableShares, stored] = await Promise.all([
    readContract(client, { ...GMON, functionName: 'pendingRedeemRequest', args }),
    readContract(client, { ...GMON, functionName: 'claimableRedeemRequest', args }),
    call(client, { to: GMON.address, data }).catch(() => undefined),
  ])
  const words = stored?.data?.slice(2).match(/[\da-f]{64}/gi) ?? []
  const requestedAt = pickUnixTime(words.map((word) => BigInt(`0x${word}`)))
  return { requestId, pendingShares, claimableShares, requestedAt }
}

/** A fee that can't be read fails the preview: it is not a fee of 0. */
export async function previewGmonRedeem(chain: ChainDescriptor, shares: bigint) {
  const client = evmClient(chain)
  const [gross, rate, base] = await Promise.all([
    worthOf(chain, GMON.address, shares),
    readContract(client, { ...GMON, functionName: 'withdrawalFee' }),
    readContract(client, { ...GMON, functionName: 'BASE_BPS' }).catch(() => 10_000n),
  ])
  return { gross, ...feeSplit(gross, rate, base) }
}
