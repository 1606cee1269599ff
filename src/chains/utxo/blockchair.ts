import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { type ChainBalance, chainBalance } from '#chains/chainBalance.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { chainNodes } from '#config/deployment/chainNodes.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { parseExactJson } from '#lib/encoding/exactJson.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { fetchReply, formBody } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { assertTaken, type ListedUtxo, readUtxos, UTXO_DECIMALS } from './utxo.ts'

export type BlockchairSlug = 'litecoin' | 'dogecoin' | 'bitcoin-cash' | 'zcash'

export function getBlockchairBalance(
  slug: BlockchairSlug,
  address: string,
  fetch?: Fetch,
): Promise<ChainBalance> {
  return chainBalance(UTXO_DECIMALS, async () => {
    const found = await dashboard(slug, address, '', fetch)
    return requiredUnits(asRecord(found['address'])['balance'], 'Blockchair')
  })
}

export async function getBlockchairUtxos(
  slug: BlockchairSlug,
  address: string,
  fetch?: Fetch,
): Promise<ListedUtxo[]> {
  const { utxo } = await dashboard(slug, address, '?limit=10000', fetch)
  return readUtxos('Blockchair', utxo, ({ transaction_hash, index, value, block_id }) => ({
    txid: transaction_hash,
    vout: index,
    value,
    isConfirmed: Number(block_id) > 0,
  }))
}

export async function getBlockchairTxHex(slug: BlockchairSlug, txid: string, fetch?: Fetch): Promise<string> {
  const found = asRecord(await blockchairData(slug, `/raw/transaction/${txid}`, fetch))[txid]
  return asText(asRecord(found)['raw_transaction'])
}

export async function findBlockchairTx(
  slug: BlockchairSlug,
  txid: string,
  fetch?: Fetch,
): Promise<TransactionState> {
  const data = await blockchairData(slug, `/dashboards/transaction/${txid}`, fetch)
  if (typeof data !== 'object' || data === null) throw new TypeError('Blockchair gave no data.')
  if (!(txid in data)) return { is: 'missing' }
  const { transaction } = asRecord(asRecord(data)[txid])
  return { is: Number(asRecord(transaction)['block_id']) > 0 ? 'done' : 'pending' }
}

export async function broadcastBlockchair(
  slug: BlockchairSlug,
  hex: string,
  fetch: Fetch = serviceFetch.node,
): Promise<void> {
  const url = `${chainNodes.blockchair}/${slug}/push/transaction`
  const reply = await fetchReply(url, { fetch, post: formBody({ data: hex }) })
  const { data, context } = asRecord(reply.json)
  if (reply.ok && asText(asRecord(data)['transaction_hash'])) return
  assertTaken('Blockchair', reply.status, asText(asRecord(context)['error']))
}

export async function blockchairData(slug: BlockchairSlug, path: string, fetch: Fetch = serviceFetch.node) {
  // A large Dogecoin balance passes 2^53.
  const answer = await fetchJson(`${chainNodes.blockchair}/${slug}${path}`, { fetch, parse: parseExactJson })
  return asRecord(answer)['data']
}

async function dashboard(slug: BlockchairSlug, address: string, query: string, fetch: Fetch | undefined) {
  const bare = address.trim().replace(/^bitcoincash:/, '')
  const data = await blockchairData(slug, `/dashboards/address/${encodeURIComponent(bare)}${query}`, fetch)
  return asRecord(asRecord(data)[bare])
}
