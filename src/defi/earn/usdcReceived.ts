import { erc20Abi, isAddressEqual, parseEventLogs } from 'viem'

import type { WithReceipt } from '#chains/evm/followCall.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { JobDone } from '#lib/runJob.ts'

import { isUsdc } from './checkEarnTransactions.ts'
import type { EarnPlan } from './runEarnTransactions.ts'

/** By their receipts; 0 when nodes have lost the logs. */
export function usdcReceived(
  { transactions }: EarnPlan,
  { steps }: JobDone<WithReceipt>,
  owner: Hex,
): bigint {
  const payments = transactions.flatMap(({ chain }, at) => {
    const { logs }: Partial<WithReceipt['receipt']> = steps[at]?.receipt ?? {}
    return parseEventLogs({ abi: erc20Abi, eventName: 'Transfer', logs: logs ?? [] }).filter(
      ({ address, args }) => isUsdc(chain, address) && isAddressEqual(args.to, owner),
    )
  })
  return payments.reduce((sum, { args }) => sum + args.value, 0n)
}
