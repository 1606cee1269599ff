import { type ChainBalance, chainBalance } from '#chains/chainBalance.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import type { CosmosChain } from '#core/chains/cosmos/cosmosChains.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

export type LcdChain = Pick<CosmosChain, 'name' | 'lcd' | 'denom' | 'decimals'>

/** A server that never stops paging must not hold the read for ever. */
const MAX_PAGES = 50

export function getCosmosBalance(chain: LcdChain, address: string, fetch?: Fetch): Promise<ChainBalance> {
  return chainBalance(chain.decimals, () => readCosmosDenom(chain, address, chain.denom, fetch))
}

/** Base units of one denom. Airdropped denoms can push it past the first page. */
export async function readCosmosDenom(
  { name, lcd }: LcdChain,
  address: string,
  denom: string,
  fetch: Fetch = serviceFetch.node,
): Promise<bigint> {
  const url = `${lcd}/cosmos/bank/v1beta1/balances/${encodeURIComponent(address)}`
  let query = ''
  for (let page = 0; page < MAX_PAGES; page++) {
    const { balances, pagination } = asRecord(await fetchJson(url + query, { fetch }))
    if (!Array.isArray(balances)) throw new TypeError(`${name} gave no list of balances.`)
    const found = balances.map(asRecord).find((one) => one['denom'] === denom)
    if (found) return requiredUnits(found['amount'], name)
    const next = asText(asRecord(pagination)['next_key'])
    if (!next) return 0n
    query = `?pagination.key=${encodeURIComponent(next)}`
  }
  throw new RangeError(`${name} lists too many balances.`)
}
