import { type Settings, useSettingsStore } from '#app/settings/settings.ts'

import type { ServiceHost, ServiceRow } from './RoomWiring.ts'

export interface RunningServices {
  /** Asks again about the services that weren't needed, or whose code didn't load. */
  recheck: () => void
  stop: () => void
}

/** Keeps each service running exactly while its row wants it, following the settings. */
export function runServices(rows: readonly ServiceRow[], host: ServiceHost): RunningServices {
  const services = rows.map((row) => serviceOf(row, host))
  const recheck = () => {
    const settings = useSettingsStore.getState()
    // Until then every setting has its default, and privacy mode reads as off.
    if (settings.loaded) for (const service of services) service.follow(settings)
  }
  const unsubscribe = useSettingsStore.subscribe(recheck)
  recheck()
  return {
    recheck,
    stop: () => {
      unsubscribe()
      for (const service of services.splice(0)) service.stop()
    },
  }
}

function serviceOf({ when, needed, load }: ServiceRow, host: ServiceHost) {
  /** The present attempt; an older one that finishes loading starts nothing. */
  let run: { stop?: () => void } | undefined
  const start = async () => {
    const mine: typeof run = (run = {})
    try {
      const begin = (await needed?.(host.account)) === false ? undefined : await load()
      if (run === mine && begin) mine.stop = begin(host)
    } catch (error) {
      console.warn('[zelvar] a background service did not start', error)
    }
    if (run === mine && !mine.stop) run = undefined
  }
  const stop = () => {
    const ended = run
    run = undefined
    try {
      ended?.stop?.()
    } catch (error) {
      // The others must still stop: the wallet may be locking.
      console.warn('[zelvar] a background service did not stop', error)
    }
  }
  const follow = (settings: Settings) => {
    if (when && !when(settings)) stop()
    else if (!run) void start()
  }
  return { follow, stop }
}
