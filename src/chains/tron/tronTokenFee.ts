import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { reportedUnits } from '#lib/amounts/reportedUnits.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import {
  getTronChainParameters,
  getTronResources,
  type TronContractCall,
  tryTronContractCall,
} from './tronClient.ts'

/** A token's payment has 345 bytes, of which an account may send some for free each day. */
const PAYMENT_BYTES = 400n

/** In sun, what a token's payment burns: all that staked or rented energy and bandwidth don't cover. */
export async function tronTokenFee(owner: string, call: TronContractCall, fetch?: Fetch): Promise<bigint> {
  const [tried, has, parameters] = await Promise.all([
    tryTronContractCall(call, fetch),
    getTronResources(owner, fetch),
    getTronChainParameters(fetch),
  ])
  const left = (kind: string) => reportedUnits(has[`${kind}Limit`]) - reportedUnits(has[`${kind}Used`])
  const priceOf = (name: string) => {
    const entry = asList(parameters['chainParameter'])
      .map(asRecord)
      .find(({ key }) => key === name)
    return requiredUnits(entry?.['value'], 'Tron')
  }
  const missing = requiredUnits(tried['energy_used'], 'Tron') - left('Energy')
  const isFree = left('freeNet') >= PAYMENT_BYTES || left('Net') >= PAYMENT_BYTES
  return (
    (missing > 0n ? missing * priceOf('getEnergyFee') : 0n) +
    (isFree ? 0n : PAYMENT_BYTES * priceOf('getTransactionFee'))
  )
}
