import { percentDecoded } from './paymentRequest.ts'

export interface CoinRequest {
  /** A network's id. */
  readonly network: string
  readonly to: string
  /** In whole coins. */
  readonly amount?: string
}

/** Where each network writes the amount. */
const AMOUNTS: Readonly<Record<string, string>> = {
  bitcoin: 'amount',
  litecoin: 'amount',
  dogecoin: 'amount',
  bitcoincash: 'amount',
  zcash: 'amount',
  monero: 'tx_amount',
}

/** BIP 21, which Bitcoin's relatives, Zcash and Monero follow, too: "bitcoin:bc1…?amount=0.01". */
export function readCoinRequest(text: string): CoinRequest | undefined {
  const [, scheme = '', address = '', query] = /^([a-z]+):([^?/]+)(?:\?(.*))?$/is.exec(text.trim()) ?? []
  const network = scheme.toLowerCase()
  const field = AMOUNTS[network]
  const to = percentDecoded(address)
  const parameters = new URLSearchParams(query)
  // Whoever doesn't know a parameter that is required must not pay.
  if (!field || !to || [...parameters.keys()].some((name) => name.startsWith('req-'))) return undefined
  const amount = parameters.get(field) ?? ''
  return { network, to, ...(/^\d+(?:\.\d+)?$/.test(amount) && { amount }) }
}
