// Reading buckets. Anybody can post anything into any of them: what a payload means is for the caller to find out.

import { getAbiItem } from 'viem'
import { getBlock, readContract } from 'viem/actions'

import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { readKnownLogs } from '#chains/evm/readLogs.ts'
import type { BlockMark } from '#core/mail/blockMarks.ts'
import { DAY_SECONDS, mailDay } from '#core/mail/buckets.ts'
import { isMailContract, MAIL_ABI } from '#core/mail/mailContract.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { agreedOnMonad } from './mailDirectory.ts'
import { mailContractAddress, monadChain, monadClient } from './monadChain.ts'

/** How many blocks hold payloads of the bucket. The list only grows, at its end. */
export async function bucketBlockCount(bucket: Hex, chain = monadChain()): Promise<number> {
  return Number(
    await readContract(evmClient(chain), {
      address: mailContractAddress(),
      abi: MAIL_ABI,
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
    abi: MAIL_ABI,
    functionName: 'blocksOf',
    args: [bucket, BigInt(from), BigInt(count)],
  })
  return blocks.slice(0, count)
}

/**
 * What the bucket lists behind the entries that were read, and the marks that still stand there. A node may have named a block
 * too many or too few: what lies behind would be passed over for good, so it goes back to where the list is as it was.
 */
export async function blocksBehind(
  bucket: Hex,
  marks: readonly BlockMark[],
  count: number,
): Promise<{ marks: readonly BlockMark[]; blocks: readonly bigint[] }> {
  const last = marks.at(-1)
  if (!last) return { marks, blocks: await bucketBlocks(bucket, 0, count) }
  const [known, ...blocks] = await bucketBlocks(bucket, last.at, count + 1)
  return String(known) === last.block ? { marks, blocks } : blocksBehind(bucket, marks.slice(0, -1), count)
}

const timeOf = async (client: EvmClient) => Number((await getBlock(client)).timestamp)

/** Whether the node knows blocks of this day, as a person's own may not for weeks. What it lacks says nothing before that. */
export const hasReachedDay = (day: number): Promise<boolean> =>
  timeOf(monadClient()).then(
    (time) => mailDay(time) >= day,
    () => false,
  )

const YEAR_SECONDS = 365 * DAY_SECONDS

/**
 * The chain's time, in unix seconds, where the device's clock has another day: nobody looks for what is posted into that day's
 * bucket. More than a year is rather the nodes' mistake.
 */
export async function postingTime(): Promise<number> {
  const own = Math.floor(Date.now() / 1000)
  const isSameDay = (one: number, other: number) => mailDay(one) === mailDay(other)
  const time = await timeOf(monadClient()).catch(() => own)
  // The person's own node may be days behind. None is ever ahead.
  const isBehind = time < own && monadChain().rpcs.length === 1
  if (isSameDay(time, own) || isBehind) return own
  const agreed = (await agreedOnMonad(timeOf, isSameDay).catch(() => null)) ?? own
  return Math.abs(agreed - own) < YEAR_SECONDS ? agreed : own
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
  const logs = await readKnownLogs(chain, {
    address: mailContractAddress(),
    event: getAbiItem({ abi: MAIL_ABI, name: 'Envelope' }),
    args: { bucket: asked },
    fromBlock: block,
    toBlock: block,
  })
  return logs.filter(
    ({ address, blockNumber, args }) =>
      isMailContract(address) && blockNumber === block && args.bucket.toLowerCase() === asked,
  )
}
