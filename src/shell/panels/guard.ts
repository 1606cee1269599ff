import { hasInAppBrowser } from '#app/session/platform/nativeShell.ts'
import { ApprovalOverlay } from '#guard/screens/ApprovalOverlay.tsx'
import type { LinkReader, RoomWiring } from '#shell/wiring/RoomWiring.ts'

/** A site asks to be connected: `?uri=wc:…`, `?wc=wc:…`, also at `/wc`. */
const siteConnection: LinkReader = (address) => {
  const uri = address.searchParams.get('uri') ?? address.searchParams.get('wc')
  if (!uri?.startsWith('wc:')) return undefined
  address.searchParams.delete('uri')
  address.searchParams.delete('wc')
  if (/^\/wc\/?$/.test(address.pathname)) address.pathname = '/'
  return { view: 'connect', args: { initialUri: uri } }
}

export const wiring: RoomWiring = {
  panels: {
    approvals: {
      load: () => import('#guard/approvals/ApprovalsPanel.tsx').then((file) => file.ApprovalsPanel),
    },
    monadapps: { load: () => import('#guard/apps/MonadAppsPanel.tsx').then((file) => file.MonadAppsPanel) },
    connect: {
      load: () => import('#guard/walletConnect/ConnectPanel.tsx').then((file) => file.ConnectPanel),
    },
    browser: {
      available: hasInAppBrowser,
      load: () => import('#guard/browser/DappBrowserPanel.tsx').then((file) => file.DappBrowserPanel),
    },
  },
  overlays: [{ load: async () => ApprovalOverlay }],
  links: [siteConnection],
}
