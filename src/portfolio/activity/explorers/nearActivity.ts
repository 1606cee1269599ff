import { explorers } from '#config/deployment/explorers.ts'
import { explorerLink } from '#core/chains/explorerLink.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { directionOf, millisecondsOf, ROWS_A_CHAIN, wholeCoins, type ExplorerTx } from './explorerTx.ts'

/** The indexer lists a transaction once for each of its receipts, so more entries are read than rows are shown. */
const ENTRIES = 25

export async function getNearActivity(
  account: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<ExplorerTx[]> {
  const { api, page } = explorers.near
  const url = `${api}/v1/account/${encodeURIComponent(account)}/txns?per_page=${ENTRIES}&order=desc`
  const answer = await fetchJson(url, { fetch })
  const rows = new Map<string, ExplorerTx>()
  for (const entry of asList(asRecord(answer)['txns']).map(asRecord)) {
    const hash = asText(entry['transaction_hash'])
    const from = entry['predecessor_account_id']
    // "system" gives back what was paid too much for gas.
    if (hash === '' || rows.has(hash) || from === 'system' || rows.size === ROWS_A_CHAIN) continue
    const actions = asList(entry['actions']).map(asRecord)
    const transfer = actions.length === 1 && actions[0]?.['action'] === 'TRANSFER' ? actions[0] : undefined
    rows.set(hash, {
      chainId: 'near',
      chainName: 'NEAR',
      hash,
      timestamp: millisecondsOf(entry['block_timestamp'], 1e-6),
      explorer: explorerLink(page, hash),
      direction: transfer ? directionOf(from, entry['receiver_account_id'], account) : 'tx',
      valueUi: transfer ? yoctoNear(transfer['deposit']) : null,
      symbol: 'NEAR',
      failed: asRecord(entry['outcomes'])['status'] === false,
    })
  }
  return [...rows.values()]
}

/** A number here has lost its last digits already, and may be written with an exponent. */
const yoctoNear = (deposit: unknown) =>
  typeof deposit === 'number' ? deposit / 1e24 : wholeCoins(deposit, 24)
