import { create } from 'zustand'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { kvStore } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'

import { layoutForShell, layoutSpecOf, normalizeLayoutChoice } from './core/layoutChoice.ts'
import { DEFAULT_SETTINGS, type Settings } from './defaultSettings.ts'
import { readSettings, writeSettings } from './settingsRecord.ts'

export type { Settings } from './defaultSettings.ts'

export type SettingsPatch = Partial<Settings>

export interface SettingsState extends Settings {
  /** Until then every field has its default. */
  loaded: boolean
  /** Rejects when the settings can't be read; the state then stays as it was. */
  load: () => Promise<void>
  /** Before anything of the agent's runs without a tap: another tab may have switched that off. */
  loadAgent: () => Promise<void>
  /**
   * Resolves when the change is stored. A function gets the settings as stored now, which another tab may have changed:
   * use one to change a part of a list or a nested record.
   */
  update: (change: SettingsPatch | ((current: Settings) => SettingsPatch)) => Promise<void>
  /** Replaces a user's network that has the same id or chain id. */
  addNetwork: (network: ChainDescriptor) => Promise<void>
  removeNetwork: (id: string) => Promise<void>
  /** A blank address removes the override. A node of another network isn't taken: resolves to the chain id it serves. */
  setRpcOverride: (id: string, url: string) => Promise<number | undefined>
  setChainEnabled: (id: string, enabled: boolean) => Promise<void>
  setChainIdOverride: (id: string, chainId: number) => Promise<void>
  /**
   * Back to the defaults, as the wallet was removed. No earlier change is stored any more, and no tab writes while
   * `erase` runs.
   */
  forget: (erase?: () => Promise<unknown>) => Promise<void>
}

const RECORD = appKeys.settings

export function createSettingsStore() {
  /** Raised by `forget`: what was read or asked before it is out of date. */
  let life = 0
  // One tab at a time: no change is built on a record that another one is replacing.
  const alone = <T>(work: () => Promise<T>) => withLock(RECORD, work)

  return create<SettingsState>()((set, get) => ({
    ...DEFAULT_SETTINGS,
    loaded: false,

    load: () =>
      alone(async () => {
        const born = life
        const settings = await readSettings(await kvStore.get(RECORD))
        if (born === life) set({ ...settings, loaded: true })
      }),

    loadAgent: () =>
      alone(async () => {
        const [born, stored] = [life, await kvStore.get(RECORD)]
        if (stored === undefined) return
        const { agent } = await readSettings(stored)
        if (born === life) set({ agent })
      }),

    update: (change) => {
      const born = life
      return alone(async () => {
        if (born !== life) return
        const stored = await kvStore.get(RECORD)
        const current = await readSettings(stored)
        const patch = followShell(typeof change === 'function' ? change(current) : change, current)
        // Privacy mode that another tab turned on holds here too, until somebody turns it off by name.
        if (patch.privacyMode === undefined && current.privacyMode) patch.privacyMode = true
        const record = await writeSettings({ ...current, ...patch }, stored)
        if (born !== life) return
        await kvStore.set(RECORD, record)
        if (born === life) set(patch)
      })
    },

    addNetwork: (network) =>
      get().update(({ userNetworks }) => ({
        userNetworks: [
          ...userNetworks.filter(({ id, chainId }) => id !== network.id && chainId !== network.chainId),
          { ...network, userAdded: true, defaultEnabled: true },
        ],
      })),

    removeNetwork: (id) =>
      get().update(({ userNetworks }) => ({
        userNetworks: userNetworks.filter((network) => network.id !== id),
      })),

    setRpcOverride: async (id, typed) => {
      const url = typed.trim()
      const { otherNetwork } = await import('./otherNetwork.ts')
      const other = await otherNetwork(get(), id, url)
      if (other !== undefined) return other
      await get().update(({ rpcOverrides: { [id]: _, ...others } }) => ({
        rpcOverrides: url === '' ? others : { ...others, [id]: url },
      }))
      return undefined
    },

    setChainEnabled: (id, enabled) =>
      get().update(({ chainEnabled }) => ({ chainEnabled: { ...chainEnabled, [id]: enabled } })),

    setChainIdOverride: (id, chainId) =>
      get().update(({ chainIdOverrides }) => ({ chainIdOverrides: { ...chainIdOverrides, [id]: chainId } })),

    forget: (erase) => {
      life += 1
      set({ ...DEFAULT_SETTINGS, loaded: true })
      return alone(async () => {
        await erase?.()
      })
    },
  }))
}

export const useSettingsStore = createSettingsStore()

/** The layout and the mode say the same thing: whichever is changed, the other follows. */
function followShell(change: SettingsPatch, current: Settings): SettingsPatch {
  const patch = { ...change }
  if (patch.layout) {
    patch.layout = normalizeLayoutChoice(patch.layout, current.layout)
    patch.uiMode = layoutSpecOf(patch.layout).shell
  } else if (patch.uiMode) {
    patch.uiMode = patch.uiMode === 'power' ? 'power' : 'simple'
    patch.layout = layoutForShell(current.layout, patch.uiMode)
  }
  return patch
}
