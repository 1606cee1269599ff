// Transparent Zcash: the backend's Blockbook first, Blockchair when that gives no usable answer.

import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { type ChainBalance, chainBalance } from '#chains/chainBalance.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { submitInTurn } from '#chains/sending/submitInTurn.ts'
import { coinSendT as t } from '#chains/sending/texts.ts'
import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { fetchReply, jsonOf } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import {
  blockchairData,
  broadcastBlockchair,
  findBlockchairTx,
  getBlockchairBalance,
  getBlockchairUtxos,
} from './blockchair.ts'
import { assertTaken, balanceOf, type ListedUtxo, readUtxos, UTXO_DECIMALS } from './utxo.ts'

export interface ZcashChainState {
  readonly height: number
  /** The consensus rules of the next block, where the source names them. */
  readonly nextBranchId: number | null
}

const proxy = (path: string, fetch: Fetch = serviceFetch.backend) =>
  fetchReply(`${GATEWAY_BASE}/zec/api${path}`, { fetch, timeoutMs: 8000 })

export async function getZcashTransparentBalance(address: string, fetch?: Fetch): Promise<ChainBalance> {
  const own = await chainBalance(UTXO_DECIMALS, async () => {
    const { balance, unconfirmedBalance } = asRecord(
      jsonOf(await proxy(`/v2/address/${encodeURIComponent(address)}`, fetch)),
    )
    const leaving = asText(unconfirmedBalance).match(/^-\d+$/)?.[0]
    return balanceOf(requiredUnits(balance, 'Zcash'), BigInt(leaving ?? 0))
  })
  return own.available ? own : getBlockchairBalance('zcash', address, fetch)
}

export async function listZcashUtxos(address: string, fetch?: Fetch): Promise<ListedUtxo[]> {
  try {
    const list = jsonOf(await proxy(`/v2/utxo/${encodeURIComponent(address)}`, fetch))
    return readUtxos('Zcash', list, ({ txid, vout, value, confirmations }) => ({
      txid,
      vout,
      value,
      isConfirmed: Number(confirmations) > 0,
    }))
  } catch {
    return getBlockchairUtxos('zcash', address, fetch)
  }
}

export async function getZcashChainState(fetch?: Fetch): Promise<ZcashChainState> {
  const status = asRecord(
    await proxy('/', fetch)
      .then(jsonOf)
      .catch(() => undefined),
  )
  const { blocks, consensus } = asRecord(status['backend'])
  const heights = [asRecord(status['blockbook'])['bestHeight'], blocks].filter(isSaneHeight)
  if (heights.length > 0) {
    const branch = asText(asRecord(consensus)['nextblock'])
    return {
      height: Math.max(...heights),
      nextBranchId: /^[0-9a-f]{8}$/i.test(branch) ? Number(`0x${branch}`) : null,
    }
  }
  const height = asRecord(await blockchairData('zcash', '/stats', fetch))['best_block_height']
  if (!isSaneHeight(height)) throw new UserError(t('utxo.noHeight'))
  return { height, nextBranchId: null }
}

export const getZcashTipHeight = async (fetch?: Fetch): Promise<number> =>
  (await getZcashChainState(fetch)).height

const isSaneHeight = (height: unknown): height is number =>
  Number.isSafeInteger(height) && Number(height) > 3_428_143 && Number(height) < 10_000_000

export async function findZcashTx(txid: string, fetch?: Fetch): Promise<TransactionState> {
  const found = asRecord((await proxy(`/v2/tx/${txid}`, fetch).catch(() => undefined))?.json)
  if (found['txid'] === txid) return { is: Number(found['confirmations']) > 0 ? 'done' : 'pending' }
  if (/^Transaction .* not found/.test(asText(found['error']))) return { is: 'missing' }
  return findBlockchairTx('zcash', txid, fetch)
}

export function broadcastZcash(hex: string, fetch?: Fetch): Promise<void> {
  const throughProxy = async () => {
    const { ok, status, json } = await proxy(`/v2/sendtx/${hex}`, fetch)
    const { result, error } = asRecord(json)
    if (ok && asText(result)) return
    assertTaken('Zcash', ok ? 400 : status, asText(error) || asText(asRecord(error)['message']))
  }
  return submitInTurn([throughProxy, () => broadcastBlockchair('zcash', hex, fetch)], (submit) => submit())
}
