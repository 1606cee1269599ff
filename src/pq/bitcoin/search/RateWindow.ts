/**
 * Works out speed from the oldest and the newest kept sample of a running total.
 */
const WINDOW_MS = 8000

/** Tries per second over the last seconds. */
export class RateWindow {
  #samples: { at: number; tries: number }[]

  constructor(now: number, tries = 0) {
    this.#samples = [{ at: now, tries }]
  }

  restart(now: number, tries: number): void {
    this.#samples = [{ at: now, tries }]
  }

  add(now: number, tries: number): number {
    this.#samples.push({ at: now, tries })
    // Two samples always stay, so a long gap still gives a rate: 0 tries at 0 ms and 18,000 at
    // 9000 ms make 2000 a second.
    while (this.#samples.length > 2 && now - (this.#samples[0]?.at ?? now) > WINDOW_MS) this.#samples.shift()
    const [oldest = { at: now, tries }] = this.#samples
    return now > oldest.at ? (1000 * (tries - oldest.tries)) / (now - oldest.at) : 0
  }
}
