// A deposit's fee lands before the deposit is signed. Both transfers are stored before their broadcast, so that a fee
// whose deposit never followed counts towards the next one, also after a reload or in another tab.

import { lookupOnEachNode } from '#chains/evm/broadcastOutcome.ts'
import { tradingKeys } from '#config/storageKeys/trading.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { recordList } from '#lib/recordList.ts'
import type { JobStep } from '#lib/runJob.ts'

interface Entry {
  readonly hash: Hex
  /** Base units of USDC: what a fee transfer pays, or, below zero, the fee that a deposit uses up. */
  readonly units: string
}

export function feesPaidAhead(chain: ChainDescriptor, address: string) {
  const list = recordList<Entry>({
    key: tradingKeys.hyperliquidFees + address.toLowerCase(),
    keep: 50,
    idOf: ({ hash }) => hash,
    isItem: (value): value is Entry => /^-?\d+$/.test(asText(asRecord(value)['units'])),
  })

  async function worthOf(entry: Entry): Promise<bigint> {
    const units = BigInt(entry.units)
    const status = await lookupOnEachNode(chain, entry.hash)
    // What no node can tell is decided in the person's favour.
    if (status === 'unknown') return units > 0n ? units : 0n
    return status === 'success' || status === 'pending' ? units : 0n
  }

  async function read(): Promise<bigint> {
    const worths = await Promise.all((await list.read()).map(worthOf))
    const sum = worths.reduce((all, units) => all + units, 0n)
    return sum > 0n ? sum : 0n
  }

  /** The step, with its transaction entered as `units`. */
  const entering = <Landed>(units: bigint, step: JobStep<Landed>): JobStep<Landed> => ({
    ...step,
    send: (onProgress, earlier) =>
      step.send((progress) => {
        if (progress.step === 'broadcasting')
          progress.waitUntil?.(list.add({ hash: progress.hash as Hex, units: String(units) }))
        onProgress(progress)
      }, earlier),
  })

  return { read, entering, clear: () => list.change(() => []) }
}
