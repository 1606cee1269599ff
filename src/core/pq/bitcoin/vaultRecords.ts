// What the page and the key ring tell each other about the post-quantum Bitcoin vault. Satoshis cross as decimal texts.

/** The vault's tests run on "regtest". */
export type PqbtcNetwork = 'mainnet' | 'testnet4' | 'regtest'

/** "fast2" and "slow2" are offered today; keys of the earlier two can still be spent. */
export type PqbtcLevel = 'fast' | 'slow' | 'fast2' | 'slow2'

export interface PqbtcKeyRef {
  network: PqbtcNetwork
  level: PqbtcLevel
  index: number
}

/** With `planId` only that plan of the key is meant: another tab may have planned something else since. */
export interface PqbtcPlanRef extends PqbtcKeyRef {
  planId?: string
}

export interface PqbtcKeyInfo extends PqbtcKeyRef {
  /** The SHA-256 of the witness script, as hex. */
  keyId: string
  address: string
  /** As hex. */
  scriptPubKey: string
  /** How hard a spend is to forge. */
  bits: number
}

export interface PqbtcKeyStatus extends PqbtcKeyInfo {
  plan?: PqbtcPlan
  /** Present once the key has signed. `at` counts Unix seconds. */
  use?: { txid: string; unsignedTx: string; at: number }
  /** Present once a scan saw the key's spend on the chain. */
  spent?: PqbtcSpentRecord
}

export interface PqbtcSpentRecord {
  txid: string
}

export interface PqbtcLevelInfo {
  level: PqbtcLevel
  layoutId: string
  bits: number
  /** How many locktimes a search tries on average. */
  expectedTries: number
}

export interface PqbtcCoinRef {
  /** 64 hex digits in lower case. */
  txid: string
  vout: number
  value: string
}

/** An explorer may be wrong about a coin. A signature over a wrong value is void, and the one-time key that made it is spent. */
export interface PqbtcProvenCoin extends PqbtcCoinRef {
  /** The transaction that made the coin, as hex. */
  previousTxHex: string
}

export interface PqbtcChangeRef {
  level: PqbtcLevel
  index: number
}

export interface PqbtcSpendRequest extends PqbtcKeyRef {
  utxo: PqbtcProvenCoin
  to: string
  /** Satoshis, or all that the coin holds. */
  amount: string
  /** In sat/vB. */
  feeRate: number
  /** The key that takes the change. `null` when the whole coin goes. */
  change: PqbtcChangeRef | null
}

export type PqbtcPlanOutput = {
  /** As hex. */
  script: string
  value: string
} & (
  | { role: 'pay'; address: string }
  | { role: 'change'; address: string; change: PqbtcChangeRef }
  | { role: 'anchor' }
)

export interface PqbtcPlan extends PqbtcKeyRef {
  v: 1
  keyId: string
  /** Names the unsigned transaction, before the search fills in its nonce and locktime. */
  planId: string
  utxo: PqbtcCoinRef
  /** The payment, then the change if there is any, then the anchor. */
  outputs: PqbtcPlanOutput[]
  fee: string
  feeRate: number
  vsize: number
  expectedTries: number
  /** Unix seconds. */
  at: number
}

export interface PqbtcSignedSpend {
  hex: string
  txid: string
  vsize: number
  fee: string
  /** The output that a later transaction can spend to pay more for this one. */
  anchorVout: number
}

export interface PqbtcBumpRequest extends PqbtcKeyRef {
  /** Ordinary coins of the fee address. */
  coins: PqbtcProvenCoin[]
  fee: string
}

export interface PqbtcBump {
  hex: string
  txid: string
  vsize: number
  fee: string
  parentTxid: string
}

/** The most keys that one call may report. */
export const MAX_REPORTED_KEYS = 256

export interface PqbtcScanReport {
  index: number
  /** The whole transaction that spent the key, as hex. */
  spendTx?: string
}
