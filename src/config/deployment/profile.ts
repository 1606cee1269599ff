/** `public` talks to the real networks and services, `local` to stand-ins that the app's own origin serves. */
export type Profile = 'public' | 'local'

interface BuildSettings {
  readonly VITE_PROFILE?: string
  /** Where the app is served for everyone. Only builds without a web origin of their own (extension, native shell) need it. */
  readonly VITE_APP_ORIGIN?: string
  readonly VITE_BACKEND_PATHS?: string
  readonly VITE_BACKEND_KEY?: string
  readonly VITE_REPORT_MAILBOX?: string
  readonly VITE_STRIPE_KEY?: string
  readonly VITE_BLINK_MERCHANT_ID?: string
  readonly VITE_LIFI_API_KEY?: string
  readonly VITE_JUPITER_API_KEY?: string
  readonly VITE_ALGORAND_ROUTER_KEY?: string
  readonly VITE_PANORA_API_KEY?: string
  readonly VITE_ETHERSCAN_API_KEY?: string
  readonly VITE_MODEL_PINS?: string
  readonly VITE_CIRCUITS?: string
  readonly VITE_POOL_DATA_URL?: string
  readonly VITE_WALLETCONNECT_PROJECT_ID?: string
}

// Outside a bundler (plain Node) there is no env at all.
export const build: BuildSettings = (import.meta as { env?: BuildSettings }).env ?? {}

export const profile: Profile = build.VITE_PROFILE === 'local' ? 'local' : 'public'

/** The app's own origin, without a trailing slash. Workers started from a blob see the page's. */
export const appOrigin: string =
  build.VITE_APP_ORIGIN?.replace(/\/+$/, '') || packedOrigin() || pageOrigin() || 'http://localhost'

/** The local world's address is known only once it listens: its extension is told when it is packed. */
function packedOrigin(): string | undefined {
  if (profile !== 'local') return undefined
  const { document } = globalThis as { document?: { querySelector: (selector: string) => unknown } }
  return (document?.querySelector('meta[name=app-origin]') as { content: string } | null)?.content
}

function pageOrigin(): string | undefined {
  const { location } = globalThis as { location?: { origin?: string } }
  return location?.origin === 'null' ? undefined : location?.origin
}

/** An outside service: its public address, or the path `/x/<name>` of the app's own origin in the local profile. */
export function service(name: string, publicAddress: string): string {
  return profile === 'local' ? `${appOrigin}/x/${name}` : publicAddress
}
