// The record of what each one-time key has done. All tabs share it, and no change of it can overwrite another's.

import type { Sign } from '#core/pq/bitcoin/keys/puzzle.ts'
import type { PqbtcPlan, PqbtcSpentRecord } from '#core/pq/bitcoin/vaultRecords.ts'
import type { kvStore } from '#lib/kvStore.ts'
import { UserError } from '#lib/UserError.ts'

/** Written before a signature exists. From then on the key signs this transaction and no other. */
export interface PqbtcUseRecord {
  keyId: string
  txid: string
  /** Without its witness, as hex. */
  unsignedTx: string
  vin: 0
  /** What the vault output holds. */
  amount: string
  entries: number[]
  signs: Sign[]
  /** Unix seconds. */
  at: number
}

/** By kind: "pqbtc/use/" and the key's id. */
interface Records {
  plan: PqbtcPlan
  use: PqbtcUseRecord
  spent: PqbtcSpentRecord
  /** The id of the key whose spend pays its change here. */
  change: string
  /** Under the id of a level's first key: the highest index that was handed out. */
  hw: number
}

export interface PqbtcLedger {
  get: <Kind extends keyof Records>(kind: Kind, keyId: string) => Promise<Records[Kind] | undefined>
  /** Gives what is stored afterwards, which is the earlier record if there was one. */
  putIfAbsent: <Kind extends keyof Records>(
    kind: Kind,
    keyId: string,
    record: Records[Kind],
  ) => Promise<Records[Kind]>
  /** One step that no other tab can cut into. */
  update: <Kind extends keyof Records>(
    kind: Kind,
    keyId: string,
    change: (current: Records[Kind] | undefined) => Records[Kind],
  ) => Promise<Records[Kind]>
  del: (kind: keyof Records, keyId: string) => Promise<void>
}

export type LedgerStore = Pick<typeof kvStore, 'get' | 'update' | 'del'>

export function pqbtcLedger(store: LedgerStore): PqbtcLedger {
  const keyOf = (kind: keyof Records, keyId: string) => `pqbtc/${kind}/${keyId}`
  const update: PqbtcLedger['update'] = (kind, keyId, change) =>
    store.update(keyOf(kind, keyId), (current) => change(current as Parameters<typeof change>[0]))
  return {
    update,
    putIfAbsent: (kind, keyId, record) => update(kind, keyId, (current) => current ?? record),
    get: async (kind, keyId) => {
      try {
        return (await store.get(keyOf(kind, keyId))) as never
      } catch (cause) {
        throw new UserError(
          "The vault's one-time ledger is not available on this device, so nothing can be signed.",
          { cause },
        )
      }
    },
    del: async (kind, keyId) => {
      await store.del(keyOf(kind, keyId))
    },
  }
}
