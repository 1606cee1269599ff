/*
 * Ends a site's connection: the stored accounts, the requests still waiting and the grant all go,
 * and a disconnect by the person is also announced to the open page.
 */
import { accountsChanged } from '#guard/core/routeSiteCall.ts'
import { grantKeyOf } from '#guard/permissions/core/siteGrant.ts'
import { endSiteGrant } from '#guard/pipeline/endSiteGrant.ts'

import { browserPlugin, refusal } from './browserPlugin.ts'
import { refuseParked } from './parkedReplies.ts'
import { deleteConnection } from './useDappBrowser.ts'

/**
 * One grant covers the origin's three namespaces.
 */
export const appGrantKey = (origin: string): string => grantKeyOf('app', origin)

/** The person ends a site's connection. */
export function disconnectOrigin(origin: string): void {
  // Forgets first, so a page that reacts to the events finds no account.
  forgetOrigin(origin)
  browserPlugin.emit(origin, accountsChanged([]))
  browserPlugin.emit(origin, { ns: 'solana', event: 'disconnect', data: null })
}

export function forgetOrigin(origin: string): void {
  deleteConnection(origin)
  refuseParked(refusal(4100, 'Connect this app to ZELVAR first.'), origin)
  endSiteGrant(appGrantKey(origin))
}
