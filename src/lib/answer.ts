import { withTimeout } from './withTimeout.ts'

/**
 * What somebody says who had to be asked. Silence is neither yes nor no: whoever decides by an answer also says what
 * happens without one. Compare it by its name; as a condition each of the three is true.
 */
export type Answer = 'yes' | 'no' | 'unknown'

/** Without an answer within `ms`, and after a failure, it is unknown. Never rejects. */
export async function answerWithin(asked: Promise<boolean>, ms: number): Promise<Answer> {
  const said = await withTimeout(asked, ms)
  return said === undefined ? 'unknown' : said ? 'yes' : 'no'
}
