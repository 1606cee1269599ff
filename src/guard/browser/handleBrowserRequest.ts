import { useWalletStore } from '#app/session/useWalletStore.ts'
import { clipText } from '#guard/core/clipText.ts'
import { INSECURE_ORIGIN, type RoutingFacts, routeSiteCall } from '#guard/core/routeSiteCall.ts'
import { siteNearAccount } from '#guard/near/nearAnswers.ts'
import { chainByNumericId } from '#guard/pipeline/chainByNumericId.ts'
import { FAMILIES, type SiteFamily } from '#guard/requests/siteRequest.ts'
import { asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

import { type DappAnswer, browserPlugin, refusal } from './browserPlugin.ts'
import { forgetOrigin } from './disconnectOrigin.ts'
import { proxyEvmRead } from './proxyEvmRead.ts'
import { type BrowserRequest, queueDappRequest } from './queueDappRequest.ts'
import { changeConnection, connectionOf, useDappBrowser } from './useDappBrowser.ts'

/** `id` and `origin` are the plugin's word; the rest is the page's. */
export type BrowserRequestEvent = Partial<Record<'id' | 'origin' | 'ns' | 'method' | 'paramsJson', unknown>>

const FACTS: RoutingFacts = {
  hasChain: (chainId) => chainByNumericId(chainId) !== undefined,
  nearSignIn: (nearAddress) => {
    const { status, accounts } = useWalletStore.getState()
    // A locked wallet can't tell, and a lock must not sign the person out of a site.
    const isHeld = status === 'locked' || accounts.some((account) => account.nearAddress === nearAddress)
    return isHeld ? siteNearAccount({ nearAddress }) : undefined
  },
}

const isFamily = (ns: unknown): ns is SiteFamily => Object.hasOwn(FAMILIES, asText(ns))

/** Answers a page's call, now or after the person has decided. Never throws. */
export async function handleBrowserRequest(event: BrowserRequestEvent): Promise<void> {
  const answer = await routeBrowserRequest(event).catch(() => refusal(4001, 'Request failed'))
  // The plugin refuses when the page has gone, and then nobody waits.
  if (answer) await browserPlugin.resolve(asText(event.id), answer).catch(() => undefined)
}

/** Nothing for a request that is queued. */
async function routeBrowserRequest({ ns, ...event }: BrowserRequestEvent): Promise<DappAnswer | undefined> {
  const origin = asText(event.origin)
  const method = asText(event.method)
  if (!origin.startsWith('https://')) return { error: INSECURE_ORIGIN }
  if (!isFamily(ns)) return refusal(4200, `ZELVAR doesn't support ${clipText(method)}.`)

  const request: BrowserRequest = { origin, ns, method, params: paramsOf(asText(event.paramsJson)) }
  const route = routeSiteCall(request, useDappBrowser.getState().connections[origin], FACTS)
  switch (route.is) {
    case 'refuse':
      return { error: route.error }
    case 'proxy':
      return proxyEvmRead(connectionOf(origin).chainId, request)
    case 'ask':
      await queueDappRequest(asText(event.id), request)
      return undefined
    case 'answer':
      if (route.connection === null) forgetOrigin(origin)
      else if (route.connection) changeConnection(origin, route.connection)
      if (route.emit) browserPlugin.emit(origin, route.emit)
      return { result: route.result }
  }
}

function paramsOf(json: string): readonly unknown[] {
  const parsed = attempt(() => JSON.parse(json) as unknown)
  if (parsed === undefined) return []
  return Array.isArray(parsed) ? parsed : [parsed]
}
