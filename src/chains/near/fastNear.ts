import { near } from '#config/deployment/near.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

/** Balances by token contract, in the indexer's order. Those that it could not read are left out. */
export async function getIndexedNearTokens(accountId: string, fetch?: Fetch): Promise<Map<string, bigint>> {
  const rows = await readList(accountId, 'ft', 'tokens', fetch)
  return new Map(
    rows.flatMap(({ contract_id, balance }) => {
      const [contractId, raw] = [asText(contract_id), asUnits(balance)]
      return contractId && raw !== undefined ? [[contractId, raw] as const] : []
    }),
  )
}

/** The staking pools that the account has used. */
export async function getNearStakingPools(accountId: string, fetch?: Fetch): Promise<string[]> {
  const rows = await readList(accountId, 'staking', 'pools', fetch)
  return [...new Set(rows.map(({ pool_id }) => asText(pool_id)).filter(Boolean))]
}

async function readList(
  accountId: string,
  path: string,
  field: string,
  fetch: Fetch = serviceFetch.explorer,
) {
  const url = `${near.fastNear}/v1/account/${encodeURIComponent(accountId)}/${path}`
  const answer = await fetchJson(url, { fetch }).catch((error: unknown) => {
    throw error instanceof HttpError ? new Error(`FastNEAR ${error.status}`, { cause: error }) : error
  })
  const list = asRecord(answer)[field]
  if (!Array.isArray(list)) throw new TypeError(`FastNEAR gave no ${field}`)
  return list.map(asRecord)
}
