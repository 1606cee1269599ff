import { type Disconnects, SitePermissionsSection } from '#guard/screens/SitePermissionsSection.tsx'

/** A transport adds its line here, loaded lazily. */
const DISCONNECTS: Disconnects = {}

export function SitesSection() {
  return <SitePermissionsSection disconnects={DISCONNECTS} />
}
