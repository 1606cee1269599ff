import { feeForVsize } from '#core/pq/bitcoin/transaction/feeForVsize.ts'
import { ANCHOR_VALUE } from '#core/pq/bitcoin/transaction/spendTemplate.ts'
import type { PqbtcSignedSpend } from '#core/pq/bitcoin/vaultRecords.ts'
import type { BtcUtxo } from '#pq/bitcoin/chain/createEsploraClient.ts'

const MAX_COINS = 20
const LEAST_CHANGE = 294n

/** With so many ordinary coins beside the anchor. */
export const bumpChildVsize = (coins: number): number => 83 + 68 * coins

/** The ordinary coins that lift a spend to `feeRate`, and the fee to pay from them. Nothing when they don't suffice. */
export function selectFeeCoins(
  utxos: readonly BtcUtxo[],
  parent: Pick<PqbtcSignedSpend, 'vsize' | 'fee'>,
  feeRate: number,
): { coins: BtcUtxo[]; fee: bigint } | undefined {
  const largest = utxos
    .filter(({ confirmed }) => confirmed)
    .toSorted((one, other) => other.value - one.value)
    .slice(0, MAX_COINS)
  let total = ANCHOR_VALUE
  for (const [at, { value }] of largest.entries()) {
    total += BigInt(value)
    const vsize = bumpChildVsize(at + 1)
    const fee = mostOf(
      feeForVsize(feeRate, parent.vsize + vsize) - BigInt(parent.fee),
      feeForVsize(feeRate, vsize),
      BigInt(vsize),
    )
    if (total - fee >= LEAST_CHANGE) return { coins: largest.slice(0, at + 1), fee }
  }
  return undefined
}

const mostOf = (...amounts: bigint[]) => amounts.reduce((most, one) => (one > most ? one : most))
