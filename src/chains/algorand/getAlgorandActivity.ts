import { chainNodes } from '#config/deployment/chainNodes.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { algodGet, toBigInt } from './algodGet.ts'
import { accountPath } from './algorandAccount.ts'

export interface AlgorandActivityRow {
  readonly id: string
  readonly round: number
  /** Milliseconds. */
  readonly time: number
  readonly type: string
  readonly direction: 'self' | 'out' | 'in'
  /** 0 for ALGO. */
  readonly assetId: bigint
  readonly amount: bigint
  readonly counterparty: string
  readonly fee: bigint
}

export async function getAlgorandActivity(
  address: string,
  limit = 25,
  fetch?: Fetch,
): Promise<AlgorandActivityRow[]> {
  const path = `${accountPath(address)}/transactions?limit=${limit}`
  const { transactions } = await algodGet(chainNodes.algorand.indexers, path, fetch)
  return asList(transactions)
    .map(asRecord)
    .map((one) => {
      const moved = asRecord(one['payment-transaction'] ?? one['asset-transfer-transaction'])
      const [sender, receiver] = [asText(one['sender']), asText(moved['receiver'])]
      const direction = sender !== address ? 'in' : receiver === address ? 'self' : 'out'
      return {
        id: asText(one['id']),
        round: Number(toBigInt(one['confirmed-round'])),
        time: Number(toBigInt(one['round-time'])) * 1000,
        type: asText(one['tx-type']),
        direction,
        assetId: toBigInt(moved['asset-id']),
        amount: toBigInt(moved['amount']),
        counterparty: direction === 'out' ? receiver : sender,
        fee: toBigInt(one['fee']),
      }
    })
}
