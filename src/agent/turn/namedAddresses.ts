/** Names are short enough to be recognised. */
export const isLongAddress = (text: string): boolean => /^[\w:-]{26,}$/.test(text)

/** What goes on with a word. Chinese, Japanese and Korean leave no blank beside a name. */
const MORE = String.raw`(?![\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}])[\p{L}\p{M}\p{N}_@#-]`

/** Whether one of the texts has exactly this name or address, whole. Only an address may have blanks in it. */
export function isTyped(wanted: string, texts: readonly string[]): boolean {
  const isAddress = isLongAddress(wanted)
  const parts = wanted.split(isAddress ? '' : /\s+/)
  const written = parts.map((part) => part.replace(/[\\^$.*+?()[\]{}|/]/g, String.raw`\$&`))
  const whole = `(?<!${MORE}|\\w\\.)${written.join(isAddress ? String.raw`\s*` : String.raw`\s+`)}(?!${MORE}|\\.\\w)`
  // Capitals tell other addresses apart.
  const form = new RegExp(whole, isAddress && !/^0x/i.test(wanted) ? 'u' : 'iu')
  // Some keyboards write a wide "@".
  return texts.some((text) => form.test(text) || form.test(text.normalize('NFKC')))
}

/** All that somebody could take for an address in a text, also in bold or with blanks in it. */
export function addressesIn(text: string): readonly string[] {
  const plain = text.normalize('NFKC').replace(/[\p{Cf}*`]/gu, '')
  const spaced = plain.match(/0x(?:\s?[\da-f]){40}(?![\da-f])/gi) ?? []
  const long = plain.match(/[\w:]{26,}/g) ?? []
  const found = [...spaced.map((one) => one.replace(/\s/g, '')), ...long]
  return [...new Set(found)].filter((one) => /\d/.test(one) && /[a-z]/i.test(one))
}
