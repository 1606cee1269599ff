import { explorers } from '#config/deployment/explorers.ts'
import { explorerLink } from '#core/chains/explorerLink.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { millisecondsOf, ROWS_A_CHAIN, type ExplorerTx } from './explorerTx.ts'

export async function getAptosActivity(
  address: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<ExplorerTx[]> {
  const { api, page } = explorers.aptos
  const answer = await fetchJson(`${api}/v1/accounts/${address}/transactions?limit=${ROWS_A_CHAIN}`, {
    fetch,
  })
  return asList(answer)
    .map(asRecord)
    .filter(({ hash }) => asText(hash) !== '')
    .map(({ hash, timestamp, success }) => ({
      chainId: 'aptos',
      chainName: 'Aptos',
      hash: asText(hash),
      timestamp: millisecondsOf(timestamp, 0.001),
      explorer: explorerLink(page, asText(hash)),
      direction: 'tx',
      valueUi: null,
      symbol: 'APT',
      failed: success === false,
    }))
}
