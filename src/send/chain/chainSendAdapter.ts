import type { ReactNode } from 'react'

import type { MemoKind } from '#chains/memoRules.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'
import type { JobOutcome } from '#lib/runJob.ts'

/** All that `ChainSendPanel` knows of a chain. `Prepared` is the adapter's own plan; the sheet only hands it back. */
export interface ChainSendAdapter<Prepared> {
  readonly symbol: string
  /** Its id, as in `coinNetworks`. */
  readonly network: string
  /** The address that pays, where the network needs it to find a payment again; by default the account's id. */
  readonly payer?: string
  /** A token's contract or id. Without it the mark is the coin's own logo, which a token must not borrow. */
  readonly token?: string | undefined
  /** The most fraction digits printed for a balance, an amount or a fee. */
  readonly displayDigits: number
  readonly amountDecimals: number
  readonly recipient: RecipientRule
  readonly memo?: MemoKind | undefined
  readonly memoOf?: (prepared: Prepared) => string
  /** "whole-balance" leaves the amount to `prepare`; "fill" writes the balance into the field. */
  readonly maxMode: 'whole-balance' | 'fill'
  /** Base units that must stay in the account: neither Max nor a typed amount reaches them. */
  readonly reserveRaw?: bigint
  readonly amountNote?: string | undefined
  /** Further choices, under the amount. */
  readonly options?: ReactNode
  /** Checks everything and fixes amount and fee. What it throws stands under the form. */
  readonly prepare: (to: string, amountText: string, sendMax: boolean, memo: string) => Promise<Prepared>
  readonly summary: (prepared: Prepared) => ChainSendSummary
  /** For a plan that expires: after this time the review asks for a fresh one. */
  readonly goodUntilMs?: (prepared: Prepared) => number
  /** Signs and broadcasts through `broadcastAndFollow`; a job where it takes several transactions. */
  readonly execute: (prepared: Prepared, onProgress: OnProgress) => Promise<Outcome | JobOutcome>
}

export interface RecipientRule {
  readonly label: string
  readonly placeholder: string
  /** A shorter text gets no verdict yet. */
  readonly minLength: number
  readonly validate: (text: string) => boolean
  /** A function where the reason depends on what was typed. */
  readonly invalidText: string | ((text: string) => string)
  /** The form in which the address joins the recent recipients. */
  readonly rememberAs?: (text: string) => string
}

export interface ChainSendSummary {
  readonly amountUi: number
  readonly symbol: string
  /** The recipient as it will be paid. */
  readonly to: string
  readonly feeUi: number
  /** Where `feeUi` is a cap that hardly any payment comes near: by this the fee is called dear. */
  readonly usualFeeUi?: number
  readonly feeSymbol: string
  readonly feeLabel: string
  /** Amount plus fee, where the fee is exact. */
  readonly totalUi?: number
  readonly notes?: ReactNode
}
