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

export interface TronTokenFee {
  /** What the payment burns: all that staked or rented energy and bandwidth don't cover. */
  readonly burnt: bigint
  /** What its computation may cost. Somebody who has none of the token by then makes it twice as dear. */
  readonly limit: bigint
}

/** In sun. */
export async function tronTokenFee(
  owner: string,
  call: TronContractCall,
  fetch?: Fetch,
): Promise<TronTokenFee> {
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
  const energy = requiredUnits(tried['energy_used'], 'Tron')
  const energyPrice = priceOf('getEnergyFee')
  const missing = energy - left('Energy')
  const isFree = left('freeNet') >= PAYMENT_BYTES || left('Net') >= PAYMENT_BYTES
  return {
    burnt:
      (missing > 0n ? missing * energyPrice : 0n) +
      (isFree ? 0n : PAYMENT_BYTES * priceOf('getTransactionFee')),
    limit: 2n * energy * energyPrice,
  }
}
