export const HOUR = 3_600_000
export const DAY = 24 * HOUR

/** The world's time: the real one, pushed forward by as much as a test asked for. */
export interface Clock {
  now: () => number
  /** How far the world is ahead of the real time, in milliseconds. */
  ahead: () => number
  push: (ms: number) => void
}

export function createClock(): Clock {
  let ahead = 0
  return {
    now: () => Date.now() + ahead,
    ahead: () => ahead,
    push: (ms) => {
      ahead += ms
    },
  }
}
