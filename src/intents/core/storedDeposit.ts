/** What an order knows of its deposit. A stored format. */
export interface StoredDeposit {
  /** The deposit's hash, stored before its broadcast. */
  readonly depositTx?: string | undefined
  /** No node has confirmed `depositTx` yet. */
  readonly depositUnconfirmed?: true | undefined
  /** The service hadn't seen it by the deadline: it was late, or the tab died before its broadcast. */
  readonly depositOverdue?: true | undefined
  /** An earlier deposit that nodes refused. One of them may have passed it on all the same. */
  readonly refusedTx?: string | undefined
}
