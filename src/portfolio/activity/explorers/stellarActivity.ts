import { explorers } from '#config/deployment/explorers.ts'
import { explorerLink } from '#core/chains/explorerLink.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { directionOf, momentOf, ROWS_A_CHAIN, type ExplorerTx } from './explorerTx.ts'

export async function getStellarActivity(
  address: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<ExplorerTx[]> {
  const { api, page } = explorers.stellar
  const url = `${api}/accounts/${address}/payments?order=desc&limit=${ROWS_A_CHAIN}`
  const answer = await fetchJson(url, { fetch })
  return asList(asRecord(asRecord(answer)['_embedded'])['records'])
    .slice(0, ROWS_A_CHAIN)
    .map(asRecord)
    .filter((record) => asText(record['transaction_hash']) !== '')
    .map((record) => {
      const hash = asText(record['transaction_hash'])
      // The payment that makes an account names its sides and its amount in words of its own.
      const makes = record['type'] === 'create_account'
      const native = makes || record['asset_type'] === 'native'
      return {
        chainId: 'stellar',
        chainName: 'Stellar',
        hash,
        timestamp: momentOf(record['created_at']),
        explorer: explorerLink(page, hash),
        direction: makes
          ? directionOf(record['funder'], record['account'], address)
          : directionOf(record['from'], record['to'], address),
        valueUi: asNumber(record[makes ? 'starting_balance' : 'amount']),
        symbol: native ? 'XLM' : asText(record['asset_code']) || '?',
        failed: false,
      }
    })
}
