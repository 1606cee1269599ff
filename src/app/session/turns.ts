import { withTimeout } from '#lib/withTimeout.ts'

import { holdModal } from './modalHolds.ts'

/** True until the wallet was closed after the work was asked for. To be asked after every wait. */
export type IsCurrent = () => boolean

/** Lets one thing at a time open, change or close the wallet. */
export function createTurns() {
  let generation = 0
  let last: Promise<unknown> = Promise.resolve()
  return {
    /** Whatever was asked for earlier is out of date: a late answer must not show a closed wallet. */
    outdate: (): void => {
      generation += 1
    },

    /**
     * Waits for what was asked for earlier, `timeoutMs` at most when given. The page doesn't load anew until it has ended:
     * half of it would be lost, as when a wallet is removed.
     */
    take: <T>(work: (isCurrent: IsCurrent) => Promise<T>, timeoutMs?: number): Promise<T> => {
      const born = generation
      const release = holdModal()
      const before = timeoutMs === undefined ? last : withTimeout(last, timeoutMs)
      const mine = before.then(() => work(() => born === generation))
      last = mine.catch(() => undefined).finally(release)
      return mine
    },
  }
}
