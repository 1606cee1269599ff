import { askPlugin, onPluginEvent } from '#app/session/platform/nativeShell.ts'
import { parseWalletConnectLink } from '#guard/walletConnect/parseWalletConnectLink.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

export type DeepLink = { kind: 'walletconnect'; uri: string } | { kind: 'propose'; payload: string }

export function parseDeepLink(text: string): DeepLink | null {
  const link = text.trim()
  if (link.startsWith('wc:')) return { kind: 'walletconnect', uri: link }
  const address = attempt(() => new URL(link))
  if (!address) return null
  const [site, payload] = [parseWalletConnectLink(address), address.searchParams.get('propose')]
  if (site) return { kind: 'walletconnect', uri: site.uri }
  return payload ? { kind: 'propose', payload } : null
}

/** The shell gives the same launch address for as long as it runs, also after a lock or to another account. */
let isLaunchRead = false

export function watchAppUrlOpen(hear: (url: string) => void): () => void {
  let listens = true
  const tell = (event: unknown) => {
    const url = asText(asRecord(event)['url'])
    if (listens && url) hear(url)
  }
  const stop = onPluginEvent('App', 'appUrlOpen', tell)
  if (!isLaunchRead) void askPlugin('App', 'getLaunchUrl').then(tell)
  isLaunchRead = true
  return () => {
    listens = false
    stop()
  }
}
