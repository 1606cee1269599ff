import { type Address, getAddress, isAddress } from 'viem'

import { MORPHO_API } from '#config/deployment/lending.ts'
import { parseMorphoApy } from '#defi/lending/markets/core/rates.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'

const QUERY =
  'query($a:[String!]){ vaults(where:{chainId_in:[143], address_in:$a}, first: 50) { items { address state { netApy apy } } } }'

const at = (value: unknown, ...path: string[]): unknown =>
  path.reduce((inner, key) => (isRecord(inner) ? inner[key] : undefined), value)

/** Yearly yields after fees, as fractions. Never fails: what isn't known is left out. */
export async function getMorphoApys(
  vaults: readonly Address[],
  fetch: Fetch = serviceFetch.market,
): Promise<ReadonlyMap<Address, number>> {
  const apys = new Map<Address, number>()
  if (vaults.length === 0) return apys
  const body = { query: QUERY, variables: { a: vaults } }
  const answer = await fetchJson(`${MORPHO_API}/graphql`, { fetch, body, timeoutMs: 8_000 }).catch(
    () => undefined,
  )
  const items = at(answer, 'data', 'vaults', 'items')
  for (const item of Array.isArray(items) ? items : []) {
    const address = at(item, 'address')
    const apy = parseMorphoApy(at(item, 'state', 'netApy')) ?? parseMorphoApy(at(item, 'state', 'apy'))
    if (apy !== null && typeof address === 'string' && isAddress(address, { strict: false }))
      apys.set(getAddress(address), apy)
  }
  return apys
}
