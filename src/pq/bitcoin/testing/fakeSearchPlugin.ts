import { onTestFinished, vi } from 'vitest'

import { grindFilterCpu } from '#core/pq/bitcoin/search/grindFilterCpu.ts'
import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'

/** The search of the phone app, as its web view calls it. */
export interface SearchPlugin {
  info: () => { available: boolean; threads: number; backend: string }
  load: (job: Pick<GrindJob, 'z1' | 'z0' | 'prefixBits' | 'prefixes'>) => void
  run: (range: { from: number; count: number }) => Promise<{ hits: number[] }> | { hits: number[] }
  cancel: () => void
}

/** Puts the test into the Android app, whose plugin searches truly but for what `change` says. */
export function fakeSearchPlugin(change: Partial<SearchPlugin> = {}): { calls: string[] } {
  const calls: string[] = []
  let loaded: GrindJob | undefined
  const plugin: SearchPlugin = {
    info: () => ({ available: true, threads: 6, backend: 'neon' }),
    load: (job) => {
      loaded = { v: 1, sequence: 0, ...job }
    },
    run: ({ from, count }) => {
      if (!loaded) throw new Error('no job')
      // The measurement runs over millions; nobody looks at its hits.
      return { hits: count > 2 ** 20 ? [] : grindFilterCpu(loaded, from, count) }
    },
    cancel: () => undefined,
    ...change,
  }
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    getPlatform: () => 'android',
    nativePromise: async (name: string, method: keyof SearchPlugin, options: object) => {
      if (name !== 'ZaDidod') throw new Error(`There is no plugin ${name}.`)
      calls.push(method)
      // What crosses the bridge is JSON.
      return (plugin[method] as (options: unknown) => unknown)(JSON.parse(JSON.stringify(options)))
    },
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  return { calls }
}
