import { explorers } from '#config/deployment/explorers.ts'
import { explorerLink } from '#core/chains/explorerLink.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { millisecondsOf, ROWS_A_CHAIN, wholeCoins, type ExplorerTx } from './explorerTx.ts'

export async function getBitcoinActivity(
  address: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<ExplorerTx[]> {
  const { api, page } = explorers.bitcoin
  const answer = await fetchJson(`${api}/api/address/${address}/txs`, { fetch })
  return asList(answer)
    .slice(0, ROWS_A_CHAIN)
    .map(asRecord)
    .map(({ txid, vin, vout, status }) => {
      const isOwn = (output: unknown) => asRecord(output)['scriptpubkey_address'] === address
      const spent = asList(vin).some((input) => isOwn(asRecord(input)['prevout']))
      // What comes back to the account as change was not sent.
      const moved = asList(vout).filter((output) => isOwn(output) !== spent)
      const sats = moved.reduce<number>((sum, output) => sum + (asNumber(asRecord(output)['value']) ?? 0), 0)
      const paid = moved.map((output) => asText(asRecord(output)['scriptpubkey_address']))
      const time = asRecord(status)['block_time']
      return {
        chainId: 'bitcoin',
        chainName: 'Bitcoin',
        hash: asText(txid),
        timestamp: millisecondsOf(time, 1000),
        explorer: explorerLink(page, asText(txid)),
        direction: spent ? 'out' : 'in',
        valueUi: wholeCoins(sats, 8),
        symbol: 'BTC',
        failed: false,
        ...(spent && paid.length === 1 && paid[0] && { to: paid[0] }),
        ...(time === undefined && { waiting: true }),
      }
    })
}
