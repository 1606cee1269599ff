/** Writes a figure with its sign. What rounds to zero has none. */
export function signedText(
  value: number,
  textOf: (size: number) => string,
  [minus, plus]: readonly [minus: string, plus: string] = ['−', '+'],
): string {
  const text = textOf(Math.abs(value))
  return !/[1-9∞]/.test(text) ? text : (value < 0 ? minus : plus) + text
}

/** The colour that goes with such a text. */
export const toneOfSign = (text: string): 'good' | 'bad' | undefined =>
  /^[+▲]/.test(text) ? 'good' : /^[−▼-]/.test(text) ? 'bad' : undefined
