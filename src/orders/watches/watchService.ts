// The backend's watch service. It follows prices, launches and wallets while the app is closed, and only ever pushes.

import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { pollUntil } from '#lib/poll.ts'
import { randomId } from '#lib/randomId.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { isUserError, UserError } from '#lib/UserError.ts'

import { forgetArmedWatch, LOST_ID, rememberArmedWatch } from './armedWatches.ts'
import { watchT as t } from './texts.ts'
import { type Venue, VENUES, type WatchRequest } from './watchRequests.ts'

const WATCH_BASE = `${GATEWAY_BASE}/watch`

export interface WatchRecord {
  readonly id: string
  readonly type: string
  readonly isTriggered: boolean
  readonly label: string
  readonly side: string
  readonly target: number | null
  readonly triggeredPrice: number | null
  readonly token: string
  readonly chain: string
  /** The symbol of the holding that it proposes to sell. */
  readonly symbol: string
}

let unsavedClientId: string | undefined

function watchClientId(): string {
  const id = attempt(() => localStorage.getItem(ordersKeys.watchClientId)) || (unsavedClientId ??= randomId())
  attempt(() => localStorage.setItem(ordersKeys.watchClientId, id))
  return id
}

const get = (path: string) => fetchJson(WATCH_BASE + path, { fetch: serviceFetch.backend }).then(asRecord)

/** Throws when the service refuses, by its status or by `ok: false`. `refused` is said when it gives no reason. */
async function post(
  path: string,
  body: object,
  refused: (status: number) => string,
  clientId = watchClientId(),
): Promise<Record<string, unknown>> {
  const parse = (text: string): unknown => JSON.parse(text || '{}')
  const refusal = (answer: unknown, status: number) => {
    const reason = asText(asRecord(answer)['error'])
    return reason ? new ServiceRefusal(t('service'), reason) : new UserError(refused(status))
  }
  const request = { fetch: serviceFetch.backend, body: { clientId, ...body }, parse }
  const answer = await fetchJson(WATCH_BASE + path, request).then(asRecord, (error: unknown) => {
    throw error instanceof HttpError
      ? refusal(
          attempt(() => parse(error.text)),
          error.status,
        )
      : error
  })
  if (answer['ok'] === false) throw refusal(answer, 200)
  return answer
}

/** The key that web pushes are signed with; empty while the service sends none. */
export async function fetchPushKey(): Promise<string> {
  const { enabled, publicKey } = await get('/vapid')
  return enabled === true ? asText(publicKey) : ''
}

const notRegistered = (status: number) => t('watch.push.refused', { status })

export const registerWebPush = (subscription: PushSubscriptionJSON): Promise<unknown> =>
  post('/subscribe', { subscription }, notRegistered)

export const registerNativePushToken = (token: string): Promise<unknown> =>
  post('/push/native', { platform: 'android', token }, notRegistered)

export async function createWatch(watch: WatchRequest): Promise<void> {
  const { ok, id } = await post('/create', watch, () => t('limit.err.create')).catch((error: unknown) => {
    const isRefused = isUserError(error) || error instanceof ServiceRefusal
    if (!isRefused) rememberArmedWatch(LOST_ID, actionOf(watch))
    throw error
  })
  if (ok !== true || !asText(id)) throw new UserError(t('limit.err.create'))
  rememberArmedWatch(asText(id), actionOf(watch))
}

/** A radar or a copied wallet names its token only when it fires. */
function actionOf(watch: WatchRequest): AgentAction {
  if ('action' in watch)
    return watch.action.tool === 'sell' ? { ...watch.action, address: watch.token } : watch.action
  const { amount, chain } = watch
  return { tool: 'buy_by_address', amount, chain, pay: VENUES[chain as Venue].symbol }
}

export async function deleteWatch(id: string): Promise<void> {
  await post('/delete', { id }, () => t('limit.err.remove'))
  forgetArmedWatch(id)
}

/** Those of a wallet that goes, for a minute also against errors. The next one is another device to the service. */
export async function endWatches(clientId: string): Promise<void> {
  unsavedClientId = undefined
  const end = ({ id }: WatchRecord) => post('/delete', { id }, () => t('limit.err.remove'), clientId)
  const endAll = async () => Promise.all((await watchesOf(clientId)).map(end))
  await pollUntil(endAll, { everyMs: 2000, timeoutMs: 60_000 })
}

export const listWatches = (): Promise<WatchRecord[]> => watchesOf(watchClientId())

async function watchesOf(clientId: string): Promise<WatchRecord[]> {
  const { watches } = await get(`/list?clientId=${encodeURIComponent(clientId)}`)
  return asList(watches)
    .map(recordOf)
    .filter(({ id, type }) => id && type)
}

function recordOf(listed: unknown): WatchRecord {
  const { id, type, status, label, side, target, triggeredPrice, token, chain, action } = asRecord(listed)
  const proposes = asRecord(action)
  return {
    id: asText(id),
    type: asText(type),
    isTriggered: status === 'triggered',
    label: asText(label),
    side: asText(side),
    target: asNumber(target),
    triggeredPrice: asNumber(triggeredPrice),
    token: asText(token),
    chain: asText(chain),
    symbol: proposes['tool'] === 'sell' ? asText(proposes['token']) : '',
  }
}
