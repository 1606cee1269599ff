/*
 * Turns events on the page's window into promises and subscriptions for one namespace. `ask` files
 * a resolver under a fresh id and sends the call as JSON text; an event with the same id brings
 * the answer and settles it. Messages that carry an event go to the listeners added with `on`
 * instead.
 */
import { type Call, type Reply, TO_SITE, TO_WALLET, type ToSite } from '#extension/messages.ts'

export interface Channel {
  ask: <Result>(method: string, params?: unknown) => Promise<Result>
  /** Returns the function that removes the listener. */
  on: (event: string, listener: (data: unknown) => void) => () => void
}

export function openChannel(ns: Call['ns']): Channel {
  const waiting = new Map<string, (reply: Reply) => void>()
  const events = new EventTarget()

  addEventListener(TO_SITE, (event) => {
    const message = JSON.parse((event as CustomEvent<string>).detail) as ToSite
    // Each open channel hears each answer, so an id that another channel issued, or that is
    // settled already, is passed over.
    if (!('event' in message)) waiting.get(message.id)?.(message)
    else if (message.ns === ns) events.dispatchEvent(new CustomEvent(message.event, { detail: message.data }))
  })

  return {
    ask: <Result>(method: string, params?: unknown) =>
      new Promise<Result>((resolve, reject) => {
        const id = crypto.randomUUID()
        const detail = JSON.stringify({ id, ns, method, params }, plainValue)
        // Filed before the dispatch, because listeners run inside `dispatchEvent`.
        waiting.set(id, (reply) => {
          waiting.delete(id)
          // Copies `code` onto the Error, so a site can tell a 4001 rejection from other failures.
          if ('error' in reply) reject(Object.assign(new Error(reply.error.message), reply.error))
          else resolve(reply.result as Result)
        })
        dispatchEvent(new CustomEvent(TO_WALLET, { detail }))
      }),
    on: (event, listener) => {
      const hear = (heard: Event) => listener((heard as CustomEvent).detail)
      events.addEventListener(event, hear)
      return () => events.removeEventListener(event, hear)
    },
  }
}

/** Looks at the holder's own value, because a Buffer's `toJSON` has already run on `value`. */
function plainValue(this: Record<string, unknown>, key: string, value: unknown): unknown {
  const given = this[key]
  // As a plain object a byte array would get its indexes as keys; bytes 1 and 2 travel as [1,2].
  if (given instanceof Uint8Array) return [...given]
  return typeof value === 'bigint' ? value.toString() : value
}
