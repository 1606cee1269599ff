/** As little a number as one with several points, and never taken for an empty field, which may mean "free" or "no limit". */
const NO_NUMBER = '..'

/**
 * Digits and points. With several points it is no number, and nobody has to guess which one was meant. So it is where
 * something else stands between digits: without it, 1e3 would become 13.
 */
export function digitsAndDots(text: string): string {
  return isTorn(text) || isMisgrouped(halfWidth(text))
    ? NO_NUMBER
    : withPoint(halfWidth(text)).replace(/[^\d.]/g, '')
}

/**
 * What an amount field shows after each keystroke: digits, points and commas, or all of a text that is no amount.
 * Nothing is decided here, so a text means the same typed as pasted; `digitsAndDots` says what that is.
 */
export function sanitizeAmountInput(text: string): string {
  return isTorn(text) ? text : halfWidth(text).replace(/[^\d.,]/g, '')
}

/** Something other than a point or a comma stands between digits. Thousands may be set apart, as in 1 000 and 1'000. */
function isTorn(text: string): boolean {
  const joined = halfWidth(text).replace(/(?<=\d)[\s'’](?=\d{3}(?!\d))/g, '')
  return /\d[^\d]*[^\d.,][^\d]*\d/.test(joined)
}

/** Several commas that don't group thousands, as when a finger slips: "1,,5" or "1,5," would become 15. */
function isMisgrouped(text: string): boolean {
  const figure = text.replace(/[^\d.,]/g, '')
  return /,.*,/.test(figure) && !/^\d{1,3}(?:,\d{2,3})*,\d{3}(?:\.\d*)?$/.test(figure)
}

/** An amount that a link, a proposal or another screen brought along. Empty unless it is a plain number above zero. */
export function normalizeAmountText(text: string | null | undefined): string {
  if (isMisgrouped(text ?? '')) return ''
  const plain = withPoint(text ?? '')
    .replaceAll(',', '')
    .trim()
  return /^\d*\.?\d+$/.test(plain) && /[1-9]/.test(plain) ? plain : ''
}

/**
 * Commas group thousands. A single one that can't, as in "1,5" or "0,125", is the point of people who write it so:
 * taking it out would make the amount many times as large. In 1.234,56 points and commas have changed places.
 */
function withPoint(text: string): string {
  if (/^[^.,]*(?<!\d)[1-9]\d{0,2}(?:\.\d{3})+,\d+[^.,]*$/.test(text))
    return text.replaceAll('.', '').replace(',', '.')
  const single = /^[^.,]*,[^.,]*$/.test(text)
  return single && !/(?<!\d)[1-9]\d{0,2},\d{3}(?!\d)/.test(text) ? text.replace(',', '.') : text
}

/** Chinese, Japanese and Korean keyboards can write １２．５ or １２。５ for 12.5. */
function halfWidth(text: string): string {
  return text
    .replace(/[。｡]/g, '.')
    .replace(/[、､]/g, ',')
    .replace(/[０-９．，]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
}
