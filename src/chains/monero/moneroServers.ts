import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { backendClient } from '#config/backendClient.ts'
import type { MoneroServers, MoneroViewCredentials } from '#keyring/core/signRequests.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

/** The backend's access header goes to the backend alone, whatever server the settings name. */
export function askMonero(
  base: string,
  path: string,
  body: object,
  fetch: Fetch = serviceFetch.node,
): Promise<unknown> {
  const url = base.replace(/\/+$/, '') + path
  return fetchJson(url, { fetch, body, headers: backendClient.headersFor(url) })
}

/** The light-wallet server knows what it has scanned; the node also what waits for a block. One that has it is enough. */
export async function findMoneroTx(
  hash: string,
  { address, privateViewKey }: MoneroViewCredentials,
  { lws, monerod }: MoneroServers,
  fetch?: Fetch,
): Promise<TransactionState> {
  const hasHash = (list: unknown, field: string) => asList(list).some((one) => asRecord(one)[field] === hash)
  const history = askMonero(lws, '/get_address_txs', { address, view_key: privateViewKey }, fetch).then(
    (answer) => hasHash(asRecord(answer)['transactions'], 'hash'),
  )
  const pool =
    monerod &&
    askMonero(monerod, '/get_transactions', { txs_hashes: [hash] }, fetch).then((answer) =>
      hasHash(asRecord(answer)['txs'], 'tx_hash'),
    )
  const answers = await Promise.allSettled(pool ? [history, pool] : [history])
  if (answers.some((one) => one.status === 'fulfilled' && one.value)) return { is: 'done' }
  if (answers.every(({ status }) => status === 'rejected')) throw new Error('No Monero server answers.')
  return { is: 'missing' }
}
