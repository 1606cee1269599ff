import { type ChainBalance, EMPTY_BALANCE } from '#chains/chainBalance.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { reportedUnits } from '#lib/amounts/reportedUnits.ts'
import { asNumber, asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { askMonero } from './moneroServers.ts'

export interface MoneroBalance extends ChainBalance {
  readonly lockedXmr: number
  /** The share of the chain that the server has scanned, 0 to 1. */
  readonly syncProgress: number
}

export const MONERO_DECIMALS = 12

/** Asks the light-wallet server `lws`, which learns the view key: it sees what arrives, and can't spend. Never throws. */
export async function getMoneroBalance(
  address: string,
  privateViewKey: string,
  { lws, fetch }: { lws: string; fetch?: Fetch | undefined },
): Promise<MoneroBalance> {
  const post = (path: string, fields?: object) =>
    askMonero(lws, path, { address, view_key: privateViewKey, ...fields }, fetch)
  // Logging in only makes sure that the server scans this account.
  await post('/login', { create_account: true, generated_locally: true }).catch(() => undefined)
  return post('/get_address_info')
    .then(readAddressInfo)
    .catch(() => ({ ...EMPTY_BALANCE, lockedXmr: 0, syncProgress: 0 }))
}

function readAddressInfo(answer: unknown): MoneroBalance {
  const info = asRecord(answer)
  if ((info['total_received'] ?? null) === null) throw new TypeError('Monero: no balance')
  const units = (field: string) => reportedUnits(info[field] || 0)
  const left = units('total_received') - units('total_sent')
  const raw = left > 0n ? left : 0n
  const scanned = asNumber(info['scanned_block_height']) ?? asNumber(info['scanned_height']) ?? 0
  const height = asNumber(info['blockchain_height']) ?? 0
  return {
    amount: displayNumber(raw, MONERO_DECIMALS),
    raw,
    available: true,
    lockedXmr: displayNumber(units('locked_funds'), MONERO_DECIMALS),
    syncProgress: height > 0 && scanned > 0 ? Math.min(1, scanned / height) : 0,
  }
}
