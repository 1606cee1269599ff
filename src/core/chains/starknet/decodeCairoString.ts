/** A text that a contract returned: one felt as a short string, or a `ByteArray` (count, words, last word, its length). */
export function decodeCairoString(felts: readonly bigint[]): string {
  const [first = 0n] = felts
  const isByteArray = BigInt(felts.length) >= first + 3n
  return (isByteArray ? felts.slice(1, Number(first) + 2) : [first]).map(shortString).join('')
}

/** One character for each byte, without NULs. */
function shortString(felt: bigint): string {
  let text = ''
  for (let left = felt; left > 0n; left >>= 8n)
    if (left & 0xffn) text = String.fromCharCode(Number(left & 0xffn)) + text
  return text
}
