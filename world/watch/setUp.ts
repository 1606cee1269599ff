/*
 * Keeps clients' token watches in memory and turns those that come true into pushes. A new watch
 * is stored with the condition that `conditionOf` builds for it. A repeating check fires armed
 * watches whose condition is met, and firing adds a link with a proposed action to the list that
 * the inbox page shows. A client has to be subscribed before its watch fires, or the watch
 * triggers without a push.
 */
import { createECDH, randomUUID } from 'node:crypto'

import type { Ground } from '#world/ground.ts'
import type { Service } from '#world/service.ts'
import { type Condition, conditionOf, type WatchBody } from './conditions.ts'

export interface Push {
  title: string
  body: string
  url: string
  watchId: string
}

type Watch = WatchBody & { id: string; status: 'armed' | 'triggered'; triggeredPrice?: number | undefined }

/** The backend's watch service. Its pushes stay here: /x/pushes lists them, newest first, as links into the wallet. */
export function setUp(ground: Ground): { pushes: readonly Push[]; watches: () => readonly WatchBody[] } {
  // `generateKeys` returns the public half and the key object is dropped, so clients get a real
  // P-256 key but nothing here can sign with it.
  const publicKey = createECDH('prime256v1').generateKeys('base64url')
  const subscribed = new Set<string>()
  const watches = new Map<string, { watch: Watch; condition: Condition }>()
  const pushes: Push[] = []

  const fire = (watch: Watch, { symbol, address }: Condition) => {
    const { id: watchId, label = watch.type, amount, chain } = watch
    // Changes the stored watch itself, so `/list` shows the new status and later checks skip it,
    // even if its client was not subscribed.
    Object.assign(watch, { status: 'triggered', triggeredPrice: ground.market.usd(symbol) })
    // `JSON.stringify` leaves out `amount` and `chain` where the watch has none.
    const action = watch.action ?? { tool: 'buy_by_address', token: address, amount, chain }
    const url = `/?propose=${Buffer.from(JSON.stringify(action)).toString('base64url')}`
    if (subscribed.has(watch.clientId))
      pushes.unshift({ title: label, body: `${symbol} is at $${watch.triggeredPrice}`, url, watchId })
  }
  ground.every(1_000, async () => {
    for (const { watch, condition } of watches.values())
      if (watch.status === 'armed' && (await condition.isMet())) fire(watch, condition)
  })

  const create = async (body: WatchBody) => {
    // The starting price is taken here: a momentum watch made at $2 with the default jump of 0.3
    // needs at least $2.60.
    const condition = await conditionOf(ground, body)
    if (!condition)
      return Response.json({ ok: false, error: 'No price is known for this token' }, { status: 400 })
    const id = randomUUID()
    // `id` and `status` come after the spread so that a body with its own can't replace them.
    watches.set(id, { watch: { ...body, id, status: 'armed' }, condition })
    return Response.json({ ok: true, id })
  }
  const watchesOf = (clientId: string | null) =>
    [...watches.values()].map(({ watch }) => watch).filter((watch) => watch.clientId === clientId)

  ground.backend('watch', ({ method, path, query, body }) => {
    if (path === '/vapid') return Response.json({ publicKey, enabled: true })
    if (path === '/list') return Response.json({ watches: watchesOf(query.get('clientId')) })
    // For `undefined` the world answers 501 and reports the path as a problem.
    if (method !== 'POST') return undefined
    const asked = JSON.parse(body) as Watch
    if (path === '/create') return create(asked)
    if (path === '/subscribe' || path === '/push/native') subscribed.add(asked.clientId)
    else if (path !== '/delete') return undefined
    else if (watchesOf(asked.clientId).some(({ id }) => id === asked.id)) watches.delete(asked.id)
    // A delete that matched nothing gets this answer too; a watch goes only if the asking
    // `clientId` owns it.
    return Response.json({ ok: true })
  })
  ground.service('pushes', inbox(pushes))
  ground.link({ title: 'Alerts that the watch service has pushed', path: '/x/pushes' })
  return { pushes, watches: () => [...watches.values()].map(({ watch }) => watch) }
}

function inbox(pushes: readonly Push[]): Service {
  const escaped = (text: string) => text.replace(/[<&]/g, (sign) => `&#${sign.charCodeAt(0)};`)
  return () => {
    const lines = pushes.map(
      ({ title, body, url }) => `<li><a href="${url}">${escaped(title)}</a> ${escaped(body)}`,
    )
    const list =
      lines.length > 0
        ? `<ul>${lines.join('')}</ul>`
        : '<p>None yet. Set an alert, then move its price on /world.'
    const headers = { 'content-type': 'text/html; charset=utf-8' }
    return new Response(`<!doctype html><html lang="en"><title>Pushes</title><h1>Pushes</h1>${list}`, {
      headers,
    })
  }
}
