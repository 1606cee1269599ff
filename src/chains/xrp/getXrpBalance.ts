import { type ChainBalance, chainBalance } from '#chains/chainBalance.ts'
import { chainNodes } from '#config/deployment/chainNodes.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asRecord } from '#lib/asValue.ts'
import { askInTurn } from '#lib/endpoints.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

/** Short enough for all three servers to be asked within the holdings' time limit. */
const SERVER_MS = 4000

/** The whole balance, the ledger's reserve included. */
export function getXrpBalance(address: string, fetch: Fetch = serviceFetch.node): Promise<ChainBalance> {
  const body = { method: 'account_info', params: [{ account: address, ledger_index: 'validated' }] }
  const ask = async (server: string) => {
    const result = asRecord(
      asRecord(await fetchJson(server, { fetch, body, timeoutMs: SERVER_MS }))['result'],
    )
    if (result['error'] === 'actNotFound') return 0n
    const drops = asUnits(asRecord(result['account_data'])['Balance'])
    if (drops === undefined) throw new TypeError('XRP Ledger: no balance')
    return drops
  }
  return chainBalance(6, () => askInTurn(chainNodes.xrp, ask))
}
