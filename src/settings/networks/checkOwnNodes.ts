import { otherNetwork } from '#app/settings/otherNetwork.ts'
import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { toast } from '#app/ui/toast.ts'

import { networksT as t } from './texts.ts'

const TOLD_MS = 12_000

/** Drops nodes of the person's own that serve another network: they were kept unasked once, or changed since. */
export function checkOwnNodes(): () => void {
  let running = true
  const check = async (id: string, url: string) => {
    const settings = useSettingsStore.getState()
    const reported = await otherNetwork(settings, id, url)
    if (reported === undefined || !running) return
    const { name = id } = effectiveNetworks(settings).find((chain) => chain.id === id) ?? {}
    await settings.setRpcOverride(id, '')
    toast(t('net.own.otherNetwork', { reported, name }), 'alert', TOLD_MS)
  }
  for (const [id, url] of Object.entries(useSettingsStore.getState().rpcOverrides))
    check(id, url).catch(() => undefined)
  return () => {
    running = false
  }
}
