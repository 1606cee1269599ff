import { explorers } from '#config/deployment/explorers.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { millisecondsOf, pageOf, ROWS_A_CHAIN, wholeCoins, type ExplorerTx } from './explorerTx.ts'

export async function getTonActivity(
  address: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<ExplorerTx[]> {
  const { api, page } = explorers.ton
  const query = `address=${encodeURIComponent(address)}&limit=${ROWS_A_CHAIN}`
  const answer = await fetchJson(`${api}/api/v2/getTransactions?${query}`, { fetch })
  return asList(asRecord(answer)['result'])
    .slice(0, ROWS_A_CHAIN)
    .map(asRecord)
    .filter((entry) => asText(asRecord(entry['transaction_id'])['hash']) !== '')
    .map((entry) => {
      const hash = bytesToHex(base64ToBytes(asText(asRecord(entry['transaction_id'])['hash'])))
      const [sent] = asList(entry['out_msgs'])
      const got = asRecord(entry['in_msg'])
      return {
        chainId: 'ton',
        chainName: 'The Open Network',
        hash,
        timestamp: millisecondsOf(entry['utime'], 1000),
        explorer: pageOf(page, hash),
        direction: sent !== undefined ? 'out' : asText(got['source']) !== '' ? 'in' : 'tx',
        valueUi: wholeCoins(sent === undefined ? got['value'] : asRecord(sent)['value'], 9),
        symbol: 'TON',
        failed: false,
      }
    })
}
