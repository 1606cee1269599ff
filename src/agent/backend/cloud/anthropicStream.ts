import { backendT } from '#agent/backend/texts.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { UserError } from '#lib/UserError.ts'

import { type CloudRequest, events, post, reasonText } from './cloudRequest.ts'

export async function* anthropicStream(request: CloudRequest): AsyncGenerator<string> {
  const { model } = request
  let hasAnswered = false
  let stopReason = ''
  for await (const event of events(request, await open(request))) {
    if (event['type'] === 'error') throw apiError(request, event)
    const delta = asRecord(event['delta'])
    stopReason = asText(delta['stop_reason']) || stopReason
    const piece = delta['type'] === 'text_delta' ? asText(delta['text']) : ''
    if (!piece) continue
    hasAnswered = true
    yield piece
  }
  if (stopReason === 'refusal') throw new UserError(backendT('claude.refusal', { model }))
  if (hasAnswered) return
  throw new UserError(
    stopReason === 'max_tokens'
      ? backendT('claude.noAnswer', { model })
      : backendT('cloud.empty', { model, reason: '' }),
  )
}

async function open(request: CloudRequest) {
  const { model, apiKey, messages } = request
  const hasFallbacks = !/haiku/i.test(model)
  const system = messages.flatMap(({ role, content }) => (role === 'system' ? [content] : [])).join('\n\n')
  const headers = {
    'x-api-key': apiKey,
    'anthropic-version': '2023-06-01',
    'anthropic-dangerous-direct-browser-access': 'true',
    ...(hasFallbacks && { 'anthropic-beta': 'server-side-fallback-2026-07-01' }),
  }
  const response = await post(request, '/v1/messages?beta=true', headers, {
    model,
    max_tokens: 64_000,
    stream: true,
    ...(system && { system }),
    messages: messages.flatMap(({ role, content }) => (role === 'system' ? [] : [{ role, content }])),
    output_config: { effort: 'low' },
    ...(hasFallbacks && { fallbacks: 'default' }),
  })
  if (response.ok && response.body) return response.body
  throw apiError(request, await response.json().catch(() => undefined), response.status)
}

/** An error in the middle of a stream has a type and no status. */
function apiError(request: CloudRequest, body: unknown, status?: number): UserError {
  const { type, message } = asRecord(asRecord(body)['error'])
  if (status === 401 || type === 'authentication_error') return new UserError(backendT('claude.badKey'))
  if (status === 429 || type === 'rate_limit_error')
    return new UserError(backendT('claude.rateLimit', { model: request.model }))
  return new UserError(
    backendT('claude.error', { status: status ?? '', text: reasonText(request, asText(message), 200) }),
  )
}
