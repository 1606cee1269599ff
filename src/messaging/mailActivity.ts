import { peopleChanged } from '#chains/people/paidNames.ts'

const CHANNEL = 'zelvar-mail-activity'

const listeners = new Set<() => void>()
/** Open while anybody listens. A channel doesn't hear itself. */
let channel: BroadcastChannel | undefined

/** Called when threads, messages or requests have changed, in this tab or another. Returns the way to end that. */
export function onMailActivity(listener: () => void): () => void {
  listeners.add(listener)
  if (!channel) {
    channel = new BroadcastChannel(CHANNEL)
    channel.addEventListener('message', tellListeners)
  }
  return () => {
    listeners.delete(listener)
    if (listeners.size > 0) return
    channel?.close()
    channel = undefined
  }
}

export function announceMailActivity(): void {
  const out = channel ?? new BroadcastChannel(CHANNEL)
  out.postMessage(null)
  if (out !== channel) out.close()
  tellListeners()
}

function tellListeners(): void {
  peopleChanged()
  for (const listener of listeners) listener()
}
