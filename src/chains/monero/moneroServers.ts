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

/** The light-wallet server knows what it has scanned, the node what waits for a block. One that has it is enough. */
export async function findMoneroTx(
  hash: string,
  { address, privateViewKey }: MoneroViewCredentials,
  { lws, monerod }: MoneroServers,
  fetch?: Fetch,
): Promise<TransactionState> {
  const history = async () => {
    const answer = await askMonero(lws, '/get_address_txs', { address, view_key: privateViewKey }, fetch)
    const found = findIn(asRecord(answer)['transactions'], 'hash', hash)
    return found && (found['mempool'] === true ? 'pending' : 'done')
  }
  const node = async () => {
    const answer = monerod && (await askMonero(monerod, '/get_transactions', { txs_hashes: [hash] }, fetch))
    const found = findIn(asRecord(answer)['txs'], 'tx_hash', hash)
    return found && (found['in_pool'] === true ? 'pending' : 'done')
  }
  const answers = await Promise.allSettled(monerod ? [history(), node()] : [history()])
  const states = answers.flatMap((one) => (one.status === 'fulfilled' ? one.value : []))
  if (answers.every(({ status }) => status === 'rejected')) throw new Error('No Monero server answers.')
  return { is: (['done', 'pending'] as const).find((is) => states.includes(is)) ?? 'missing' }
}

const findIn = (list: unknown, field: string, hash: string) =>
  asList(list)
    .map(asRecord)
    .find((one) => one[field] === hash)
