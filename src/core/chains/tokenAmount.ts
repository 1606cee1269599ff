import { displayNumber } from '#lib/amounts/displayNumber.ts'

/** An amount in both its forms: `raw` for sending and comparing, `ui` for showing. */
export interface TokenAmount<Token extends { readonly decimals: number }> {
  readonly token: Token
  readonly raw: bigint
  readonly ui: number
}

export function tokenAmount<Token extends { readonly decimals: number }>(
  token: Token,
  raw: bigint,
): TokenAmount<Token> {
  return { token, raw, ui: displayNumber(raw, token.decimals) }
}
