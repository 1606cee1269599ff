/** Applied in this order. */
const HOMOGLYPHS: readonly (readonly [string, string])[] = [
  ['0', 'o'],
  ['1', 'l'],
  ['3', 'e'],
  ['5', 's'],
  // Cyrillic
  ['\u0430', 'a'],
  ['\u0435', 'e'],
  ['\u043E', 'o'],
  ['\u0440', 'p'],
  ['\u0441', 'c'],
  ['\u0443', 'y'],
  ['\u0445', 'x'],
  ['\u0456', 'i'],
  ['\u0458', 'j'],
  ['\u0455', 's'],
  ['\u04BB', 'h'],
  ['\u0501', 'd'],
  // Armenian, Greek and rare Latin letters
  ['\u0261', 'g'],
  ['\u0578', 'n'],
  ['\u057D', 'u'],
  ['\u1D1C', 'u'],
  ['\u03BD', 'v'],
  ['\u03BF', 'o'],
  ['\u03B1', 'a'],
  ['\u0131', 'i'],
  ['\u04CF', 'l'],
  ['\u2113', 'l'],
  ['rn', 'm'],
  ['vv', 'w'],
]

/** A name as a hurried eye reads it. */
export function normalizeForLookalike(text: string): string {
  const plain = text.normalize('NFKC').toLowerCase()
  return HOMOGLYPHS.reduce((name, [from, to]) => name.replaceAll(from, to), plain).replace(/[-_.]/g, '')
}

/** The optimal-string-alignment distance, at most `cap + 1`. */
export function lookalikeDistance(a: string, b: string, cap = 3): number {
  if (Math.abs(a.length - b.length) > cap) return cap + 1
  const cell = (row: readonly number[], at: number) => row[at] ?? Infinity
  let older: number[] = []
  let last = Array.from({ length: b.length + 1 }, (_, at) => at)
  for (let i = 1; i <= a.length; i++) {
    const row = [i]
    for (let j = 1; j <= b.length; j++) {
      const isSwap = a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1]
      row[j] = Math.min(
        cell(last, j) + 1,
        cell(row, j - 1) + 1,
        cell(last, j - 1) + Number(a[i - 1] !== b[j - 1]),
        isSwap ? cell(older, j - 2) + 1 : Infinity,
      )
    }
    older = last
    last = row
  }
  return Math.min(cell(last, b.length), cap + 1)
}
