/** Symbols, chain hints and a decimal text, as a proposal gives them. */
export type IntentsPrefill = Readonly<
  Partial<Record<'from' | 'fromChain' | 'to' | 'toChain' | 'amount', string | undefined>>
>

export type NearSwapPrefill = Pick<IntentsPrefill, 'from' | 'to' | 'amount'>

/** A coin that comes from elsewhere, what it becomes on Monad, and how much of the former. */
export type BridgePrefill = Pick<IntentsPrefill, 'from' | 'to' | 'amount'>

export interface NearStakePrefill {
  readonly mode?: 'liquid' | 'validator' | undefined
  readonly side?: 'stake' | 'unstake' | undefined
  readonly amount?: string | undefined
  readonly instant?: boolean | undefined
  /** A staking pool's account id. */
  readonly pool?: string | undefined
}

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    /** `initialFrom` is "near" or a token's contract. */
    nearswap: { initial?: NearSwapPrefill | undefined; initialFrom?: string | undefined }
    nearstake: { initial?: NearStakePrefill | undefined }
    bridgein: { initial?: BridgePrefill | undefined }
    /** `title` is the coin's name in the list that led there. */
    intents: { initial?: IntentsPrefill | undefined; title?: string | undefined }
  }
}
