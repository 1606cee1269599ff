import { tronAddressToHex } from '#core/chains/tron/tronAddress.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import {
  directionOf,
  millisecondsOf,
  pageOf,
  ROWS_A_CHAIN,
  wholeCoins,
  type ExplorerTx,
} from './explorerTx.ts'

export async function getTronActivity(
  address: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<ExplorerTx[]> {
  const { api, page } = explorers.tron
  const own = tronAddressToHex(address)
  const answer = await fetchJson(`${api}/v1/accounts/${address}/transactions?limit=${ROWS_A_CHAIN}`, {
    fetch,
  })
  return asList(asRecord(answer)['data'])
    .slice(0, ROWS_A_CHAIN)
    .map(asRecord)
    .filter((entry) => asText(entry['txID']) !== '')
    .map((entry) => {
      const hash = asText(entry['txID'])
      const contract = asRecord(asList(asRecord(entry['raw_data'])['contract'])[0])
      const { amount, owner_address, to_address } = asRecord(asRecord(contract['parameter'])['value'])
      const pays = contract['type'] === 'TransferContract' && amount !== undefined
      const outcome = asRecord(asList(entry['ret'])[0])['contractRet']
      return {
        chainId: 'tron',
        chainName: 'Tron',
        hash,
        timestamp: millisecondsOf(entry['block_timestamp'], 1),
        explorer: pageOf(page, hash),
        direction: pays
          ? directionOf(asText(owner_address).toLowerCase(), asText(to_address).toLowerCase(), own)
          : 'tx',
        valueUi: pays ? wholeCoins(amount, 6) : null,
        symbol: 'TRX',
        failed: outcome === 'REVERT' || outcome === 'FAILED',
      }
    })
}
