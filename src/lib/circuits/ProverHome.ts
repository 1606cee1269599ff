/** `pageHome` in a worker, a folder under Node. */
export interface ProverHome {
  /** Where the prover's code lies. In a page the library puts "-threads" before its ending where memory can be shared. */
  readonly codePath: string
  readonly read: (name: string) => Promise<Uint8Array>
  readonly threads: number
}

/** `files` is the address of the folder that `tools/circuits` fills. */
export function pageHome(files: string): ProverHome {
  return {
    codePath: new URL('prover.bin', files).href,
    read: async (name) => {
      const response = await fetch(new URL(name, files))
      if (!response.ok) throw new Error(`${name} could not be loaded (${response.status}).`)
      return new Uint8Array(await response.arrayBuffer())
    },
    threads: proverThreads(),
  }
}

/** Threads share memory, which a browser allows only in an isolated page. */
export const proverThreads = (): number =>
  globalThis.crossOriginIsolated ? Math.min(navigator.hardwareConcurrency || 1, 8) : 1
