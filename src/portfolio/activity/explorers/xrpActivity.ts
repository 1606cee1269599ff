import { explorers } from '#config/deployment/explorers.ts'
import { explorerLink } from '#core/chains/explorerLink.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { directionOf, millisecondsOf, ROWS_A_CHAIN, wholeCoins, type ExplorerTx } from './explorerTx.ts'

/** The ledger counts seconds from the year 2000. */
const EPOCH_MS = 946_684_800_000

export async function getXrpActivity(
  account: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<ExplorerTx[]> {
  const { api, page } = explorers.xrp
  const wanted = { account, limit: ROWS_A_CHAIN, ledger_index_min: -1, ledger_index_max: -1 }
  const answer = await fetchJson(api, { fetch, body: { method: 'account_tx', params: [wanted] } })
  return asList(asRecord(asRecord(answer)['result'])['transactions'])
    .slice(0, ROWS_A_CHAIN)
    .map(asRecord)
    .map((entry) => ({ tx: asRecord(entry['tx']), meta: asRecord(entry['meta']) }))
    .filter(({ tx }) => asText(tx['hash']) !== '')
    .map(({ tx, meta }) => {
      const hash = asText(tx['hash'])
      const result = asText(meta['TransactionResult'])
      // A partial payment names any amount it likes; only the ledger says what arrived.
      const amount = typeof tx['Amount'] === 'string' ? (meta['delivered_amount'] ?? tx['Amount']) : undefined
      return {
        chainId: 'xrp',
        chainName: 'XRP Ledger',
        hash,
        timestamp: millisecondsOf(tx['date'], 1000, EPOCH_MS),
        explorer: explorerLink(page, hash),
        direction: directionOf(tx['Account'], tx['Destination'], account),
        valueUi: wholeCoins(amount, 6),
        symbol: 'XRP',
        failed: result !== '' && result !== 'tesSUCCESS',
      }
    })
}
