import type { PqbtcKeyInfo, PqbtcLevel, PqbtcNetwork } from '#core/pq/bitcoin/vaultRecords.ts'

/** One account on one network, as a scan found it. Amounts are satoshis. */
export interface PqbtcVaultView {
  network: PqbtcNetwork
  /** Level by level, ascending indices. */
  keys: PqbtcKeyView[]
  balance: number
  /** Coins that a one-time key can't spend any more, or only instead of another. */
  rescue: number
  /** The part of the balance that no block holds yet. */
  unconfirmed: number
  /** The index to hand out next. */
  next: Record<PqbtcLevel, number>
  /** Unconfirmed first, then the newest block. */
  history: PqbtcHistoryRow[]
  /** Spends that the key ring hasn't heard of. */
  toReconcile: { level: PqbtcLevel; index: number; spendTxid: string }[]
  /** Unix seconds. */
  scannedAt: number
}

export interface PqbtcKeyView extends PqbtcKeyInfo {
  state: 'fresh' | 'funded' | 'planned' | 'sending' | 'spent'
  /** The largest first. */
  coins: PqbtcCoin[]
  /** What its planned or signed spend pays, in satoshis. */
  payment?: { to: string; sats: string }
  spendTxid?: string
  /** Absent when only the key ring's record tells of the spend. */
  spendConfirmed?: boolean
  /** A node has taken the spend since the last scan. */
  isTaken?: true
  /** The chain has another spend of this key than the one that was signed here. */
  conflict?: true
  /** A planned or signed spend pays it. */
  reserved?: true
  hasHistory: boolean
}

export interface PqbtcCoin {
  txid: string
  vout: number
  value: number
  confirmed: boolean
  /** Its key has signed already, or will sign for a larger coin. */
  needsRescue: boolean
}

export interface PqbtcHistoryRow {
  txid: string
  kind: 'deposit' | 'withdrawal'
  level: PqbtcLevel
  index: number
  amount: number
  /** The fee of a withdrawal. */
  fee?: number
  confirmed: boolean
  /** Unix seconds. */
  time?: number
  height?: number
}
