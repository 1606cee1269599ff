// The one model in this page's memory, whichever runtime holds it.

import type { ChatMessage } from '#agent/backend/agentBackend.ts'

import { isCpuModel } from './localModels.ts'

export interface LocalEngine {
  stream: (messages: readonly ChatMessage[], signal?: AbortSignal) => AsyncIterable<string>
  /** The text of a reply constrained by the schema. */
  complete: (messages: readonly ChatMessage[], schema: object, signal?: AbortSignal) => Promise<string>
  unload: () => Promise<void>
}

export const CONTEXT_TOKENS = 2048
export const CHAT_SAMPLING = { temperature: 0.3, max_tokens: 800 }
export const JSON_SAMPLING = { temperature: 0, max_tokens: 400 }

let loaded: { id: string; engine: LocalEngine } | undefined
let lastChange: Promise<unknown> = Promise.resolve()

export const loadedEngine = (id: string): LocalEngine | undefined =>
  loaded?.id === id ? loaded.engine : undefined

/** Frees the memory of another model first. After a failure none is loaded. */
export function loadModel(id: string, open: () => Promise<LocalEngine>): Promise<void> {
  return inTurn(async () => {
    if (loaded?.id === id) return
    await unload(() => true)
    loaded = { id, engine: await open() }
  })
}

export const unloadCpuModel = (): Promise<void> => inTurn(() => unload(isCpuModel))

export const unloadGpuModel = (): Promise<void> => inTurn(() => unload((id) => !isCpuModel(id)))

async function unload(isMeant: (id: string) => boolean): Promise<void> {
  if (!loaded || !isMeant(loaded.id)) return
  const { engine } = loaded
  loaded = undefined
  await engine.unload().catch(() => undefined)
}

/** A screen that was left and opened again can ask for a load while its last one still runs. */
function inTurn(change: () => Promise<void>): Promise<void> {
  const result = lastChange.then(change)
  lastChange = result.catch(() => undefined)
  return result
}
