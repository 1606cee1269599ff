import { revokeExtensionSite } from '#guard/extension/extensionSites.ts'
import { type Disconnects, SitePermissionsSection } from '#guard/screens/SitePermissionsSection.tsx'

const DISCONNECTS: Disconnects = {
  wc: async (topic) => (await import('#guard/walletConnect/walletConnect.ts')).disconnect(topic),
  app: async (origin) => (await import('#guard/browser/disconnectOrigin.ts')).disconnectOrigin(origin),
  ext: revokeExtensionSite,
}

export function SitesSection() {
  return <SitePermissionsSection disconnects={DISCONNECTS} />
}
