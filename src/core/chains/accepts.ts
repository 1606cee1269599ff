/** Turns a decoder, which throws on what it does not take, into a check that never throws. */
export function accepts(decode: (text: string) => unknown, text: string): boolean {
  try {
    decode(text)
    return true
  } catch {
    return false
  }
}
