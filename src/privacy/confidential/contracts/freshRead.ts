import { parseAbi } from 'viem'
import { readContract } from 'viem/actions'

import { monad, monadPublicClient } from '#chains/evm/monad.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import { MULTICALL3 } from '#core/chains/multicall3.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

/** The block of this page's last change to private balances. */
let changedAt = 0n

/** From now on, answers from before this transaction no longer count. */
export async function noteChange(hash: string): Promise<void> {
  const mined = await readReceipt(monad(), hash as Hex).catch(() => undefined)
  if (mined && mined.receipt.blockNumber > changedAt) changedAt = mined.receipt.blockNumber
}

const TRIES = 12

/** An update that was built on a balance of before this page's last change would cost its whole fee and do nothing. */
export async function freshRead<Value>(read: () => Promise<Value>): Promise<Value> {
  if (changedAt === 0n) return read()
  for (let tried = 0; tried < TRIES; tried++) {
    // They travel in one request, so the block is that of the answer.
    const [value, block] = await Promise.all([read(), readBlockNumber()])
    if (block >= changedAt) return value
    await pause(400)
  }
  throw new UserError(t('nodeBehind'), { code: 'node-behind' })
}

const readBlockNumber = (): Promise<bigint> =>
  readContract(monadPublicClient(), {
    address: MULTICALL3,
    abi: MULTICALL_ABI,
    functionName: 'getBlockNumber',
  })

const MULTICALL_ABI = parseAbi(['function getBlockNumber() view returns (uint256)'])
