import type { PqbtcLevel, PqbtcSpendRequest } from '#core/pq/bitcoin/vaultRecords.ts'
import type { FundedCoin } from '#pq/bitcoin/chain/fundedVaultCoins.ts'
import type { PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'
import { UserError } from '#lib/UserError.ts'

import { freeVaultIndex } from './freeVaultIndex.ts'
import { currentLevelOf } from './vaultLevels.ts'

export interface PlannedSpend {
  to: string
  /** Satoshis. */
  amount: bigint | 'max'
  /** In sat/vB. */
  feeRate: number
  changeLevel?: PqbtcLevel
  /** The transaction that made the coin, as hex. */
  previousTxHex: string
  /** Addresses of the vault that somebody may have and pay later. */
  shown?: ReadonlySet<string>
}

const GOOD_FOR_SECONDS = 600

/** `held` are addresses of the vault that something else waits for. `now` counts Unix seconds. */
export function buildPlanRequest(
  view: PqbtcVaultView,
  { key, coin }: FundedCoin,
  {
    to,
    amount,
    feeRate,
    changeLevel = currentLevelOf(key.level),
    previousTxHex,
    shown = new Set(),
  }: PlannedSpend,
  held: ReadonlySet<string> = new Set(),
  now = Math.floor(Date.now() / 1000),
): PqbtcSpendRequest {
  // The key may have been used on another device since.
  if (now - view.scannedAt > GOOD_FOR_SECONDS)
    throw new UserError("The vault's view of the chain is out of date. Refresh it before sending.")
  const own = view.keys.find(({ address }) => address === to.trim().toLowerCase())
  if (own && (own.hasHistory || own.reserved || own.state !== 'fresh' || held.has(own.address)))
    throw new UserError('Refusing: the destination is a vault address that is already used')
  const { txid, vout, value } = coin
  const spend = {
    network: view.network,
    level: key.level,
    index: key.index,
    utxo: { txid, vout, value: String(value), previousTxHex },
    to,
    feeRate,
  }
  if (amount === 'max') return { ...spend, amount, change: null }
  // The next key is the receive address, which a payer may already have: it can't spend a payment and this change.
  const taken = new Set([...held, ...shown])
  const index = freeVaultIndex(view, changeLevel, taken, view.next[changeLevel] + 1)
  return { ...spend, amount: String(amount), change: { level: changeLevel, index } }
}
