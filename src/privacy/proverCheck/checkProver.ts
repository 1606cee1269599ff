/**
 * Runs a self-test twice, one after the other, and reports on it both in lines for a reader and as
 * a value. The first failure ends the check, but times already measured stay in `runs`, and
 * `error` is set only then. A failing self-test therefore doesn't make `checkProver` reject:
 * callers have to look at `ok`.
 */
export interface CheckOutcome {
  ok: boolean
  /** Milliseconds of each finished run. */
  runs: number[]
  error?: string
}

/** Line by line. The first run loads the circuit and the prover, the second one finds them there. */
export async function checkProver(
  selfTest: () => Promise<{ ms: number; threads: number }>,
  write: (line: string) => void,
): Promise<CheckOutcome> {
  const offers = {
    WebAssembly: 'WebAssembly' in globalThis,
    Worker: 'Worker' in globalThis,
    DecompressionStream: 'DecompressionStream' in globalThis,
    isolated: globalThis.crossOriginIsolated === true,
  }
  write(
    Object.entries(offers)
      .map(([name, isThere]) => `${name}: ${isThere}`)
      .join('   '),
  )
  const runs: number[] = []
  try {
    for (const run of ['cold', 'warm']) {
      const { ms, threads } = await selfTest()
      runs.push(ms)
      write(
        `${run}: proved in ${(ms / 1000).toFixed(1)} s (${threads} ${threads === 1 ? 'thread' : 'threads'})`,
      )
    }
  } catch (thrown) {
    const error = thrown instanceof Error ? thrown.message : String(thrown)
    write(`This device could not make a proof: ${error}`)
    return { ok: false, runs, error }
  }
  write('This device can make confidential-balance proofs.')
  return { ok: true, runs }
}
