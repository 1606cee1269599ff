import { type ChainBalance, chainBalance } from '#chains/chainBalance.ts'
import { isNotFound } from '#chains/sending/isNotFound.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { fetchReply, jsonOf } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

const DECIMALS = 7

export function getStellarBalance(address: string, fetch: Fetch = serviceFetch.node): Promise<ChainBalance> {
  return chainBalance(DECIMALS, async () => {
    const reply = await fetchReply(`${explorers.stellar.api}/accounts/${encodeURIComponent(address)}`, {
      fetch,
    })
    // Horizon's answer for an account that was never funded.
    if (isNotFound(reply)) return 0n
    const { balances } = asRecord(jsonOf(reply))
    if (!Array.isArray(balances)) throw new TypeError('Horizon: no balances')
    const native = balances.map(asRecord).find(({ asset_type }) => asset_type === 'native')
    const stroops = native ? parseAmount(asText(native['balance']), DECIMALS) : 0n
    if (typeof stroops !== 'bigint') throw new TypeError('Horizon: unreadable balance')
    return stroops
  })
}
