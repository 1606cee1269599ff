/** What everybody sees of one update of a hidden balance. All big integers are elements of BN254's scalar field. */
export interface UpdatePublicInputs {
  ownerTag: bigint
  /** 0 for an account that was never updated. */
  oldCommit: bigint
  nonce: bigint
  context: bigint
  recipientTag: bigint
  sendEnabled: boolean
  withdrawAmount: bigint
  /** Eight slots of `PENDING_KIND`, each with its value. */
  pendingKind: readonly bigint[]
  pendingValue: readonly bigint[]
  /** Notes that add nothing, since their owner can't read them. */
  pendingSkip: readonly boolean[]
  newCommit: bigint
  newSelfCt: bigint
  noteCommit: bigint
  /** 32 bytes. Ties the proof to what the contract takes beside these inputs. */
  binding: Uint8Array
}

/** What only the owner knows. It reaches the prover and nothing else: never log or store it. */
export interface UpdateWitness {
  secret: bigint
  oldBalance: bigint
  oldBlinding: bigint
  pendingAmount: readonly bigint[]
  pendingBlinding: readonly bigint[]
  sendAmount: bigint
  noteBlinding: bigint
}
