import type { Fetch } from '#lib/http/serviceFetch.ts'

import { getBlockchairBalance } from './blockchair.ts'
import { listBitcoinUtxos } from './esplora.ts'
import { confirmedOf } from './utxo.ts'
import { listZcashUtxos } from './zcashClient.ts'

export { getBitcoinBalance } from './esplora.ts'
export { getZcashTransparentBalance } from './zcashClient.ts'

export const getDogecoinBalance = (address: string, fetch?: Fetch) =>
  getBlockchairBalance('dogecoin', address, fetch)

export const getLitecoinBalance = (address: string, fetch?: Fetch) =>
  getBlockchairBalance('litecoin', address, fetch)

export const getBitcoinCashBalance = (address: string, fetch?: Fetch) =>
  getBlockchairBalance('bitcoin-cash', address, fetch)

/** Those that can be spent. */
export const getBitcoinUtxos = async (address: string, fetch?: Fetch) =>
  confirmedOf(await listBitcoinUtxos(address, fetch))

export const getZcashUtxos = async (address: string, fetch?: Fetch) =>
  confirmedOf(await listZcashUtxos(address, fetch))
