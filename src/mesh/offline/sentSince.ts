import { readOutbox } from '#chains/evm/outbox.ts'
import { feeCap } from '#chains/evm/networkFees.ts'
import { DROPPED_AFTER_MS } from '#chains/evm/pendingOutcome.ts'
import { feesFromStored } from '#chains/evm/replacement.ts'
import { isOpen, sentRecords } from '#chains/evm/sentLedger.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { MeshSnapshot } from '#mesh/core/planOfflineTransfer.ts'

export interface LaterTx {
  readonly hash: string
  /** The last one that it uses. */
  readonly nonce: number
  readonly isMined: boolean
  /** 0 where only the outbox knows the transaction. */
  readonly spendWei: bigint
  readonly to?: Hex
  readonly data?: Hex
}

/** What the account sent from this device that the snapshot doesn't count yet. */
export async function sentSince(chain: ChainDescriptor, snapshot: MeshSnapshot): Promise<LaterTx[]> {
  const [records, outbox] = await Promise.all([sentRecords(), readOutbox(chain, snapshot.address)])
  const recorded = records
    .filter(
      ({ chainId, from }) => chainId === chain.id && from.toLowerCase() === snapshot.address.toLowerCase(),
    )
    .flatMap((record) =>
      record.attempts.slice(-1).map(({ hash, at, gas, fees }) => ({
        hash,
        at,
        nonce: record.nonce,
        to: record.to,
        data: record.data,
        isMined: !isOpen(record),
        spendWei: BigInt(record.value) + BigInt(gas) * feeCap(feesFromStored(fees)),
      })),
    )
  const offered = outbox
    .filter((one) => one.state !== 'refused')
    .map(({ hash, atMs, lastNonce, state }) => ({
      hash,
      at: atMs,
      nonce: lastNonce,
      isMined: state === 'mined',
      spendWei: 0n,
    }))
  // What the node still didn't count long after it was sent was dropped: skipping its nonce would leave a gap for ever.
  const holdsNonce = ({ isMined, at }: { isMined: boolean; at: number }) =>
    isMined || snapshot.at - at < DROPPED_AFTER_MS
  return [...recorded, ...offered].filter((one) => one.nonce >= snapshot.nonce && holdsNonce(one))
}
