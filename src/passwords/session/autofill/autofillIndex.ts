// Between the vault's items and Android's autofill service, in both directions.

import type { AutofillSave } from '#app/session/platform/kovraAutofill.ts'
import { attempt } from '#lib/attempt.ts'
import { type Entry, MAX_TITLE, validateEntry } from '#passwords/core/records/entry.ts'
import { appLinkPackage } from '#passwords/core/tools/appLink.ts'
import type { ListedEntry } from '#passwords/core/vault/listEntries.ts'

/** Only logins that name a site or an app. */
export function autofillIndex(items: readonly ListedEntry[]) {
  return items.flatMap(({ folder, id, entry: { type, title, urls, username, password, totp } }) => {
    if ((type !== 'login' && type !== 'totp') || !(password || username || totp)) return []
    const androidPackages = [...new Set(urls.filter(appLinkPackage))]
    const origins = [...new Set(urls.flatMap((url) => webUrl(url)?.origin ?? []))]
    if (origins.length + androidPackages.length === 0) return []
    return [
      { id: `${folder}:${id}`, title, origins, androidPackages, username, password, ...(totp && { totp }) },
    ]
  })
}

/** For the editor: it is validated when the person saves it. */
export function entryFromCapture({ origin, androidPackage, url, username, password }: AutofillSave): Entry {
  const title = origin ? (webUrl(origin)?.hostname.replace(/^www\./, '') ?? origin) : (androidPackage ?? '')
  const signedLink = url?.startsWith('android://') && url.includes('@') ? url : undefined
  const appLink = androidPackage && (signedLink ?? `androidapp://${androidPackage}`)
  const urls = [origin, appLink].flatMap((one) => one || [])
  return { ...validateEntry({}), title: title.slice(0, MAX_TITLE), urls, username, password }
}

/** An address without a scheme means https. */
function webUrl(address: string): URL | undefined {
  const url = attempt(() => new URL(address.includes('://') ? address : `https://${address}`))
  return url?.protocol === 'https:' || url?.protocol === 'http:' ? url : undefined
}
