import type { Panels } from '#app/navigation/usePanels.ts'
import { whenNoModal } from '#app/session/modalHolds.ts'
import { asText } from '#lib/asValue.ts'
import { importMeshLink } from '#mesh/importMeshLink.ts'
import { onNativePushTap, watchNativePushToken } from '#orders/watches/nativePush.ts'
import { registerNativePushToken } from '#orders/watches/watchService.ts'

import { acceptProposal } from './acceptProposal.ts'
import { parseDeepLink, watchAppUrlOpen } from './deepLinks.ts'
import { classifySharedText, watchShareIn } from './shareIn.ts'

/** Takes in what reaches the Android app from outside: links, push tokens, tapped notifications and shared text. */
export function runNativeIntake({ panels }: { panels: Panels }): () => void {
  const ends = [
    watchAppUrlOpen((url) => void openLink(url, panels)),
    watchNativePushToken(registerNativePushToken),
    onNativePushTap(({ propose }) => void acceptProposal(asText(propose), 'push')),
    watchShareIn((text) => void openShared(text, panels).catch(() => undefined)),
  ]
  return () => {
    for (const end of ends) end()
  }
}

async function openLink(url: string, { open }: Panels): Promise<void> {
  const link = parseDeepLink(url)
  if (!link) importMeshLink(url)
  if (link?.kind === 'propose') await acceptProposal(link.payload, 'link')
  if (link?.kind !== 'walletconnect') return
  await whenNoModal()
  open('connect', { initialUri: link.uri })
}

async function openShared(text: string, { open, has }: Panels): Promise<void> {
  const shared = classifySharedText(text)
  if (shared.kind === 'text') return
  await whenNoModal()
  if (shared.kind !== 'url') return open('buyca', { initialAddress: shared.address })
  const { openBrowser } = await import('#guard/browser/dappBrowser.ts')
  openBrowser(shared.url)
  if (has('browser')) open('browser')
}
