const LONGEST = 320
const SHORTEST_CUT = 80

/** The first line with words in it, without the runtime's "Error:". A long one ends after a sentence. */
export function firstErrorLine(text: string): string {
  const line = text
    .split('\n')
    .map((one) => one.trim())
    .find((one) => one !== '')
  const said = (line ?? '').replace(/^(?:Uncaught\s+)?(?:Error|Exception)\s*:\s*/i, '')
  if (said.length <= LONGEST) return said
  const start = said.slice(0, LONGEST)
  const end = Math.max(...['. ', '! ', '? '].map((mark) => start.lastIndexOf(mark)))
  return end > SHORTEST_CUT ? start.slice(0, end + 1) : `${start.trimEnd()}…`
}
