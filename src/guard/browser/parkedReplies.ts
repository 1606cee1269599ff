// Each open call is answered once: whoever answers it takes it away.

import { withdrawSiteCalls } from '#guard/pipeline/sitePipeline.ts'

import { type DappAnswer, browserPlugin } from './browserPlugin.ts'

/** By the id that the request has in the pipeline. */
const parkedReplies = new Map<string, { readonly eventId: string; readonly origin: string }>()

export function parkReply(eventId: string, origin: string): string {
  const id = crypto.randomUUID()
  parkedReplies.set(id, { eventId, origin })
  return id
}

export const isParked = (id: string): boolean => parkedReplies.has(id)

/** When the plugin refuses, the reply stays parked for another try and this throws. */
export async function sendParkedReply(id: string, answer: DappAnswer): Promise<void> {
  const parked = parkedReplies.get(id)
  if (!parked) return
  parkedReplies.delete(id)
  try {
    await browserPlugin.resolve(parked.eventId, answer)
  } catch (error) {
    parkedReplies.set(id, parked)
    throw error
  }
}

/** Takes the requests of one site, or of all, off the sheet. */
export function refuseParked(answer: DappAnswer, origin?: string): void {
  for (const [id, parked] of parkedReplies) {
    if (origin !== undefined && parked.origin !== origin) continue
    parkedReplies.delete(id)
    withdrawSiteCalls((call) => call.id === id)
    browserPlugin.resolve(parked.eventId, answer).catch(() => undefined)
  }
}
