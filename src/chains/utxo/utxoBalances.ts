import type { Fetch } from '#lib/http/serviceFetch.ts'

import { getBlockchairBalance } from './blockchair.ts'

export { getBitcoinBalance } from './esplora.ts'
export { getZcashTransparentBalance } from './zcashClient.ts'

export const getDogecoinBalance = (address: string, fetch?: Fetch) =>
  getBlockchairBalance('dogecoin', address, fetch)

export const getLitecoinBalance = (address: string, fetch?: Fetch) =>
  getBlockchairBalance('litecoin', address, fetch)

export const getBitcoinCashBalance = (address: string, fetch?: Fetch) =>
  getBlockchairBalance('bitcoin-cash', address, fetch)
