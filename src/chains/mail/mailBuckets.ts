// Reading buckets. Anybody can post anything into any of them: what a payload means is for the caller to find out.

import { getAbiItem } from 'viem'
import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { readLogs } from '#chains/evm/readLogs.ts'
import { isMailContract, mailAbi } from '#core/mail/mailContract.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { mailContractAddress, monadChain } from './monadChain.ts'

/** How many blocks hold payloads of the bucket. The list only grows, at its end. */
export async function bucketBlockCount(bucket: Hex, chain = monadChain()): Promise<number> {
  return Number(
    await readContract(evmClient(chain), {
      address: mailContractAddress(),
      abi: mailAbi,
      functionName: 'blockCount',
      args: [bucket],
    }),
  )
}

export async function bucketBlocks(
  bucket: Hex,
  from: number,
  count: number,
  chain = monadChain(),
): Promise<bigint[]> {
  const blocks = await readContract(evmClient(chain), {
    address: mailContractAddress(),
    abi: mailAbi,
    functionName: 'blocksOf',
    args: [bucket, BigInt(from), BigInt(count)],
  })
  return blocks.slice(0, count)
}

export async function envelopePayloadsAt(bucket: Hex, block: bigint): Promise<Hex[]> {
  return (await envelopeLogs(bucket, block)).map(({ args }) => args.payload)
}

export async function envelopesAt(
  bucket: Hex,
  block: bigint,
  chain = monadChain(),
): Promise<{ payload: Hex; txHash: Hex }[]> {
  const logs = await envelopeLogs(bucket, block, chain)
  return logs.flatMap(({ args, transactionHash }) =>
    transactionHash ? [{ payload: args.payload, txHash: transactionHash }] : [],
  )
}

/** Whatever else the node puts into its answer is left out. */
async function envelopeLogs(bucket: Hex, block: bigint, chain = monadChain()) {
  const asked = bucket.toLowerCase() as Hex
  const logs = await readLogs(chain, {
    address: mailContractAddress(),
    event: getAbiItem({ abi: mailAbi, name: 'Envelope' }),
    args: { bucket: asked },
    fromBlock: block,
    toBlock: block,
  })
  return logs.filter(
    ({ address, blockNumber, args }) =>
      isMailContract(address) && blockNumber === block && args.bucket.toLowerCase() === asked,
  )
}
