import { NOSTR } from '#config/deployment/feeds.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import type { SourceEnv } from '#social/sources/SourceAdapter.ts'
import { SourceError } from '#social/sources/SourceError.ts'

import { isValidNostrEvent, type NostrEvent } from './nostrEvents.ts'

/** Each answer costs a signature to check, so a relay that goes on and on isn't heard out. */
const MOST_ANSWERS = 400

/** The valid events that the relays sent in time, each once. A relay may send what nobody asked for. */
export async function nostrQuery(
  env: SourceEnv,
  filters: readonly object[],
  timeoutMs = 8000,
): Promise<NostrEvent[]> {
  const events = new Map<string, NostrEvent>()
  await tellRelays(env, ['REQ', 'w', ...filters], { timeoutMs, maxLength: 400_000 }, ([type, , event]) => {
    // Most events come from every relay, and a signature is dear to check.
    const isNew = type === 'EVENT' && !events.has(asText(asRecord(event)['id']))
    if (isNew && isValidNostrEvent(event)) events.set(event.id, event)
    return type === 'EOSE' || type === 'CLOSED'
  })
  return [...events.values()]
}

/** How many relays took the event, and how many got it and said nothing. */
export async function nostrPublish(
  env: SourceEnv,
  event: NostrEvent,
  timeoutMs = 8000,
): Promise<{ accepted: number; silent: number }> {
  let accepted = 0
  let answered = 0
  const reached = await tellRelays(
    env,
    ['EVENT', event],
    { timeoutMs, maxLength: 4000 },
    ([type, id, isTaken]) => {
      if (type !== 'OK' || id !== event.id) return false
      answered += 1
      if (isTaken === true) accepted += 1
      return true
    },
  )
  return { accepted, silent: reached - answered }
}

/** Listens to each relay until `hear` has had enough of it. Gives the number of relays that got the message. */
async function tellRelays(
  { WebSocket }: SourceEnv,
  message: readonly unknown[],
  { timeoutMs, maxLength }: { timeoutMs: number; maxLength: number },
  hear: (answer: readonly unknown[]) => boolean,
): Promise<number> {
  if (!WebSocket) throw new SourceError('nostr.noSocket')
  let reached = 0
  const talk = (relay: string, done: () => void) => {
    const socket = attempt(() => new WebSocket(relay))
    if (!socket) return done()
    let isOver = false
    let answers = 0
    const end = () => {
      if (isOver) return
      isOver = true
      clearTimeout(timer)
      socket.close()
      done()
    }
    const timer = setTimeout(end, timeoutMs)
    socket.addEventListener('open', () => {
      reached += 1
      socket.send(JSON.stringify(message))
    })
    socket.addEventListener('error', end)
    socket.addEventListener('close', end)
    socket.addEventListener('message', ({ data }: MessageEvent<unknown>) => {
      if (isOver || typeof data !== 'string' || data.length > maxLength) return
      answers += 1
      if (hear(asList(attempt<unknown>(() => JSON.parse(data)))) || answers === MOST_ANSWERS) end()
    })
  }
  await Promise.all(NOSTR.relays.map((relay) => new Promise<void>((done) => talk(relay, done))))
  return reached
}
