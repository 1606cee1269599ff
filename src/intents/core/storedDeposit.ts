/** What an order knows of its deposit. A stored format. */
export interface StoredDeposit {
  /** The deposit's hash, stored before its broadcast. */
  readonly depositTx?: string | undefined
  /** No node has confirmed `depositTx` yet. */
  readonly depositUnconfirmed?: true | undefined
  /** Nor had the service seen it by the deadline: the tab may have died before its broadcast. */
  readonly depositOverdue?: true | undefined
  /** An earlier deposit that nodes refused. One of them may have passed it on all the same. */
  readonly refusedTx?: string | undefined
}
