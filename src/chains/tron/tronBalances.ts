import { type ChainBalance, chainBalance } from '#chains/chainBalance.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { TRON_TOKENS, type TronToken } from '#core/chains/tron/tronTokens.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { reportedUnits } from '#lib/amounts/reportedUnits.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { isRecord } from '#lib/isRecord.ts'

export interface Trc20Balance {
  readonly token: TronToken
  readonly raw: bigint
  readonly amount: number
}

export function getTronBalance(address: string, fetch: Fetch = serviceFetch.node): Promise<ChainBalance> {
  return chainBalance(6, async () => {
    const body = { address, visible: true }
    const account = await fetchJson(`${explorers.tron.api}/wallet/getaccount`, { fetch, body })
    // An unknown account is `{}`; a failure comes with status 200 too.
    if (!isRecord(account) || 'Error' in account || 'error' in account)
      throw new TypeError('Tron API: no account')
    return reportedUnits(account['balance'])
  })
}

/** Those of `TRON_TOKENS` that the address holds. Throws when they can't be read. */
export async function getTronTrc20BalancesStrict(
  address: string,
  fetch: Fetch = serviceFetch.node,
): Promise<Trc20Balance[]> {
  const url = `${explorers.tron.api}/v1/accounts/${encodeURIComponent(address)}`
  const { data } = asRecord(await fetchJson(url, { fetch }))
  if (!Array.isArray(data)) throw new TypeError('Tron API: no list of accounts')
  const held = new Map(asList(asRecord(data[0])['trc20']).flatMap((entry) => Object.entries(asRecord(entry))))
  return TRON_TOKENS.flatMap((token) => {
    const raw = reportedUnits(held.get(token.contract))
    return raw > 0n ? { token, raw, amount: displayNumber(raw, token.decimals) } : []
  })
}
