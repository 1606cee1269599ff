import { GATEWAY_BASE, hostHas } from './backend.ts'
import { appOrigin, profile } from './profile.ts'
import { LOCAL_HOSTS } from './social.ts'

// Lens, the outside social network, and its storage Grove. Hosts marked "unconfirmed" are the widely known ones.

const GROVE = 'https://api.grove.storage'

/** On the web the backend passes requests on. A page that a developer serves asks Lens itself. */
const isDirect = profile === 'public' && LOCAL_HOSTS.includes(new URL(appOrigin).hostname)
export const hasLens = isDirect || hostHas('/lens-api')
export const LENS_ENDPOINTS = isDirect
  ? { api: 'https://api.lens.xyz/graphql', grove: GROVE, rpc: 'https://rpc.lens.xyz' }
  : {
      api: `${GATEWAY_BASE}/lens-api/graphql`,
      grove: `${GATEWAY_BASE}/lens-grove`,
      rpc: `${GATEWAY_BASE}/lens-rpc`,
    }

export const LENS = {
  /** Where everybody reads what Grove stores. */
  storage: GROVE,
  /** Unconfirmed. */
  explorer: 'https://explorer.lens.xyz',
  /** Where the files that describe a post have their schemas. Unconfirmed. */
  schemas: 'https://json-schemas.lens.dev/posts',
  /** A Lens app on the web, whose `/posts/<slug>` is written into every copy of a post. Unconfirmed. */
  web: 'https://hey.xyz',
  /** The app that newcomers are sent to. Unconfirmed. */
  newcomers: 'https://orb.club',
} as const

/** The only hosts whose pictures load by themselves. All but the first are unconfirmed. */
export const LENS_MEDIA_HOSTS: readonly string[] = [
  new URL(GROVE).hostname,
  'static.hey.xyz',
  'gw.ipfs-lens.dev',
  'ik.imagekit.io',
  'media.orb.ac',
]

/** Where a checked link to an outside picture is fetched. The local world has them all. */
export const mediaUrl = (link: string): string =>
  profile === 'local' ? `${appOrigin}/x/media/${link.replace(/^https:\/\//, '')}` : link
