// The service learns who asks. A web page goes through the app's own origin, which hides the device's address; the
// phone app and the extension ask it themselves.

import { hasExtensionSessionStore } from '#app/session/platform/extensionSessionStore.ts'
import { callPlugin, isAndroidApp } from '#app/session/platform/nativeShell.ts'
import { dizedoruDomain } from '#config/deployment/dizedoru.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

export type DizedoruTransport = 'native' | 'extension' | 'relay'

const DEADLINE_MS = 15_000

/** Each platform has one transport, without a fallback. */
export function dizedoruTransport(): DizedoruTransport {
  if (isAndroidApp()) return 'native'
  return hasExtensionSessionStore() ? 'extension' : 'relay'
}

export function isDizedoruHost(text: string): boolean {
  const url = attempt(() => new URL(text))
  if (!url || !dizedoruDomain) return false
  const { protocol, port, username, password, hostname } = url
  if (protocol !== 'https:' || port !== '' || username || password) return false
  const label = hostname.endsWith(`.${dizedoruDomain}`) ? hostname.slice(0, -dizedoruDomain.length - 1) : ''
  return /^(?:proxy|guard)(?:-[a-z\d]{1,12})?$/.test(label)
}

/** With a body it is a POST of JSON. Rejects when no answer comes in time. */
export async function dizedoruFetch(
  address: string,
  body?: string,
): Promise<{ status: number; text: string }> {
  if (!isDizedoruHost(address)) throw new UserError(t('notDizedoru'), { code: 'pool-host' })
  const transport = dizedoruTransport()
  if (transport === 'native') return askPlugin(address, body)

  const { hostname, pathname } = new URL(address)
  const url = transport === 'relay' ? `/dizedoru/${hostname}${pathname}` : address
  const response = await serviceFetch.route(url, {
    credentials: transport === 'relay' ? 'same-origin' : 'include',
    redirect: 'error',
    signal: AbortSignal.timeout(DEADLINE_MS),
    ...(body !== undefined && { method: 'POST', headers: { 'Content-Type': 'application/json' }, body }),
  })
  return { status: response.status, text: await response.text() }
}

async function askPlugin(url: string, body: string | undefined): Promise<{ status: number; text: string }> {
  const asked =
    body === undefined
      ? callPlugin('DizedoruHttp', 'get', { url, headers: {} })
      : callPlugin('DizedoruHttp', 'post', { url, body, headers: {} })
  const answer = await withTimeout(
    asked.then((value) => ({ value })),
    DEADLINE_MS,
  )
  if (!answer) throw new DOMException('The privacy pool did not answer in time.', 'TimeoutError')
  const { status, body: text } = asRecord(answer.value)
  return { status: asNumber(status) ?? 0, text: asText(text) }
}
