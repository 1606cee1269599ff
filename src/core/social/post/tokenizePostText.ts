export type PostToken =
  | { kind: 'text'; text: string }
  | { kind: 'cashtag'; text: string; symbol: string }
  | { kind: 'evm' | 'solana'; text: string; address: string }

const POST_TOKEN_PATTERN =
  /(?<![A-Za-z0-9])((?<!\$)\$[A-Za-z][A-Za-z0-9]{1,9}|0x[0-9a-fA-F]{40}|[1-9A-HJ-NP-Za-km-z]{32,44})(?![A-Za-z0-9])/

/** Joined, the tokens are the text again. */
export function tokenizePostText(text: string): PostToken[] {
  // Splitting at a captured pattern leaves the matches at the odd places.
  return text.split(POST_TOKEN_PATTERN).flatMap((piece, at): PostToken[] => {
    if (at % 2 === 0) return piece ? [{ kind: 'text', text: piece }] : []
    if (piece.startsWith('$')) return [{ kind: 'cashtag', text: piece, symbol: piece.slice(1).toUpperCase() }]
    return [{ kind: piece.startsWith('0x') ? 'evm' : 'solana', text: piece, address: piece }]
  })
}
