/** Why a vault can't take part. */
export type PqTransferBlock = 'notLive' | 'imported' | 'unreachable' | 'nearUnfunded' | 'nearClassic'

export interface PqTransferEndpoint {
  /** Empty where it isn't known. */
  readonly address: string
  /** By the catalogue's asset id: what can be sent. */
  readonly balances: Readonly<Record<string, bigint>>
  readonly block: PqTransferBlock | null
}
