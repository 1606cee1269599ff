// What reaches the wallet from outside its screens, as events of the main view. A feature adds its kind of link.

import type { SendPrefill } from '#app/session/sendRequest.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import type { Opened, ScreenId } from './mainState.ts'

export interface LinkArrival {
  opened: Opened
  /** The page's address without the link, so that a reload doesn't open it again. */
  address: string
}

type Link = (address: URL) => LinkArrival | undefined

const LINKS: readonly Link[] = [siteConnection, loops]

/** The first link in the address that has a screen. */
export function linkIn(address: URL, has: (view: ScreenId) => boolean): LinkArrival | undefined {
  return LINKS.map((read) => read(new URL(address))).find((link) => link && has(link.opened.view))
}

/** A site asks to be connected: `?uri=wc:…`, `?wc=wc:…`, also at `/wc`. */
export function siteConnection(address: URL): LinkArrival | undefined {
  const uri = address.searchParams.get('uri') ?? address.searchParams.get('wc')
  if (!uri?.startsWith('wc:')) return undefined
  address.searchParams.delete('uri')
  address.searchParams.delete('wc')
  if (/^\/wc\/?$/.test(address.pathname)) address.pathname = '/'
  return { opened: { is: 'opened', view: 'connect', handed: { uri } }, address: pathOf(address) }
}

function loops(address: URL): LinkArrival | undefined {
  if (address.searchParams.get('open') !== 'loop') return undefined
  address.searchParams.delete('open')
  return { opened: { is: 'opened', tab: 'wallet', view: 'loop' }, address: pathOf(address) }
}

const pathOf = ({ pathname, search, hash }: URL): string => pathname + search + hash

/** A screen asks for the send screen. Tokens are named by their contract on Monad. */
export function openSendRequest(
  { to, amount, token = 'native' }: SendPrefill,
  portfolio: Portfolio | undefined,
): Opened {
  const row = portfolio?.rows.find(
    (one) => one.chainId === 'monad' && one.token.address.toLowerCase() === token.toLowerCase(),
  )
  const prefill = { ...(to && { to }), ...(amount && { amount }) }
  return { is: 'opened', view: 'send', handed: { ...(row && { row }), prefill } }
}
