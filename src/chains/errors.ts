/** The provider is down for the moment; it says nothing about the trade. */
export class TransientRouteError extends Error {
  override readonly name = 'TransientRouteError'
  readonly provider: string
  /** A reason, or an HTTP status. */
  readonly status: string | number

  constructor(provider: string, status: string | number) {
    super(`${provider} unavailable (${status})`)
    this.provider = provider
    this.status = status
  }
}

/** The transaction is in a block and did nothing. Only its fee is spent. */
export class EvmTxRevertedError extends Error {
  override readonly name = 'EvmTxRevertedError'
  readonly fate = 'reverted'
  readonly hash: string

  constructor(hash: string) {
    super(`Transaction reverted on-chain (${hash.slice(0, 10)}…)`)
    this.hash = hash
  }
}

/** The transaction may have landed or may still land. Whoever catches this keeps the hash and sends nothing again. */
export class UnconfirmedBroadcastError extends Error {
  override readonly name = 'UnconfirmedBroadcastError'
  readonly fate = 'unsure'
  readonly hash: string

  constructor(hash: string, detail?: string) {
    const why = detail ? ` — ${detail}` : ''
    super(
      `Sent (${hash.slice(0, 10)}…) but not confirmed${why}. It may still land: check the explorer before trying again.`,
    )
    this.hash = hash
  }
}

/** Every node refused the transaction before taking it: nothing was sent. */
export class SolBroadcastRejected extends Error {
  override readonly name = 'SolBroadcastRejected'
  readonly fate = 'unsent'
}
