import type { AgentBackend } from '#agent/backend/agentBackend.ts'
import { backendT } from '#agent/backend/texts.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import { anthropicStream } from './anthropicStream.ts'
import { chatCompletionsStream } from './chatCompletionsStream.ts'
import { cloudProviderById } from './cloudProviders.ts'

export interface CloudSettings {
  readonly providerId: string
  readonly model: string
  readonly apiKey: string
  /** In place of the provider's own. */
  readonly baseUrl?: string
}

/** A provider that falls silent for this long has dropped the request. */
const SILENCE_LIMIT_MS = 120_000

/** A model reached straight from the page, with the person's own key. */
export function cloudBackend(settings: CloudSettings, fetch: Fetch = serviceFetch.model): AgentBackend {
  const { providerId, model } = settings
  const apiKey = settings.apiKey.trim()
  const provider = cloudProviderById(providerId)
  const base = settings.baseUrl ?? provider?.base ?? ''
  const ensureReady = async () => {
    if (!apiKey) throw new UserError(backendT('cloud.noKey'))
    // A header can't hold such a key, and the browser's error would quote it.
    if (!/^[!-~]+$/.test(apiKey)) throw new UserError(backendT('cloud.oddKey'))
    if (!base) throw new UserError(backendT('cloud.noEndpoint'))
  }
  const stream = providerId === 'anthropic' ? anthropicStream : chatCompletionsStream
  return {
    id: `cloud:${providerId}:${model}`,
    label: provider ? `${provider.label.split(' —')[0]} · ${model}` : model,
    verbose: true,
    ready: () => apiKey !== '' && base !== '',
    ensureReady,
    async *streamChat(messages, signal) {
      await ensureReady()
      const ended = new AbortController()
      let timer: ReturnType<typeof setTimeout> | undefined
      const heard = () => {
        clearTimeout(timer)
        timer = setTimeout(
          () => ended.abort(new UserError(backendT('cloud.silent', { model }))),
          SILENCE_LIMIT_MS,
        )
      }
      const either = AbortSignal.any(signal ? [signal, ended.signal] : [ended.signal])
      try {
        heard()
        yield* stream({ providerId, model, apiKey, base, messages, fetch, signal: either, heard })
      } catch (error) {
        if (!signal?.aborted) throw ended.signal.aborted ? ended.signal.reason : error
      } finally {
        clearTimeout(timer)
        // A reply that nobody reads any more is still billed.
        ended.abort()
      }
    },
  }
}
