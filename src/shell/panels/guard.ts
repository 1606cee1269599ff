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
  overlays: [{ load: async () => ApprovalOverlay }],
  links: [siteConnection],
}
