import { WALLETCONNECT_PROJECT_ID } from '#config/deployment/connections.ts'
import { guardKeys } from '#config/storageKeys/guard.ts'
import { hasInAppBrowser } from '#app/session/platform/nativeShell.ts'
import { ApprovalOverlay } from '#guard/screens/ApprovalOverlay.tsx'
import { parseWalletConnectLink } from '#guard/walletConnect/parseWalletConnectLink.ts'
import { readLocalFlag } from '#lib/localFlag.ts'
import type { LinkReader, RoomWiring } from '#shell/wiring/RoomWiring.ts'

const siteConnection: LinkReader = (address) => {
  const link = parseWalletConnectLink(address)
  if (!link) return undefined
  address.href = link.cleanUrl
  return { view: 'connect', args: { initialUri: link.uri } }
}

export const wiring: RoomWiring = {
  panels: {
    approvals: {
      on: 'ethereum',
      load: () => import('#guard/approvals/ApprovalsPanel.tsx').then((file) => file.ApprovalsPanel),
    },
    monadapps: { load: () => import('#guard/apps/MonadAppsPanel.tsx').then((file) => file.MonadAppsPanel) },
    connect: {
      available: () => WALLETCONNECT_PROJECT_ID !== '',
      load: () => import('#guard/walletConnect/ConnectPanel.tsx').then((file) => file.ConnectPanel),
    },
    browser: {
      available: hasInAppBrowser,
      load: () => import('#guard/browser/DappBrowserPanel.tsx').then((file) => file.DappBrowserPanel),
    },
  },
  overlays: [{ load: async () => ApprovalOverlay }],
  services: [
    {
      needed: async () => readLocalFlag(guardKeys.hasWcSessions),
      load: () => import('#guard/walletConnect/walletConnect.ts').then((file) => file.listenForSites),
    },
  ],
  links: [siteConnection],
}
