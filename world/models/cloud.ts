// The two streaming formats of cloud models. Any key is taken, unless it begins with "bad".

import type { Service } from '#world/service.ts'

import type { Message, Model } from './demoModel.ts'

interface Body {
  model: string
  messages: Message[]
  system?: string
  max_tokens?: number
}

const isKey = (key: string | null | undefined) => !!key && !key.startsWith('bad')
const wordsOf = (reply: string) => reply.split(/(?= )/).filter(Boolean)
const stream = (events: string[]) =>
  new Response(`${events.join('\n\n')}\n\n`, { headers: { 'content-type': 'text/event-stream' } })

/** OpenAI's chat completions below `root`. */
export function chatCompletions(root: string, reply: Model): Service {
  return ({ method, path, headers, body }) => {
    if (path === `${root}/models`) return Response.json({ data: MODEL_LIST })
    if (method !== 'POST' || path !== `${root}/chat/completions`) return undefined
    const refuse = (status: number, message: string) =>
      Response.json({ error: { message, type: 'invalid_request_error' } }, { status })
    const key = headers.get('authorization')?.replace(/^Bearer /, '')
    if (!isKey(key)) return refuse(401, `Incorrect API key provided: ${key}.`)
    const { model, messages, max_tokens: limit } = JSON.parse(body) as Body
    if (model.startsWith('gpt-6') && limit !== undefined)
      return refuse(
        400,
        "Unsupported parameter: 'max_tokens' is not supported with this model. Use 'max_completion_tokens' instead.",
      )
    const chunk = (delta: object, finish: string | null = null) =>
      `data: ${JSON.stringify({ id: 'chatcmpl-1', object: 'chat.completion.chunk', model, choices: [{ index: 0, delta, finish_reason: finish }] })}`
    return stream([
      ': processing',
      chunk({ role: 'assistant', content: '' }),
      ...wordsOf(reply(messages)).map((content) => chunk({ content })),
      chunk({}, 'stop'),
      'data: [DONE]',
    ])
  }
}

export function anthropicMessages(reply: Model): Service {
  return ({ method, path, headers, body }) => {
    if (method !== 'POST' || path !== '/v1/messages') return undefined
    const refuse = (status: number, type: string, message: string) =>
      Response.json({ type: 'error', error: { type, message } }, { status })
    if (!isKey(headers.get('x-api-key'))) return refuse(401, 'authentication_error', 'invalid x-api-key')
    const { model, messages, system = '' } = JSON.parse(body) as Body
    if (
      !headers.has('anthropic-version') ||
      messages.some(({ role, content }) => role === 'system' || content === '')
    )
      return refuse(
        400,
        'invalid_request_error',
        'A version header is required, and messages are non-empty turns of user and assistant.',
      )
    const event = (type: string, fields: object = {}) =>
      `event: ${type}\ndata: ${JSON.stringify({ type, ...fields })}`
    const words = wordsOf(reply([{ role: 'system', content: system }, ...messages]))
    return stream([
      event('message_start', {
        message: { id: 'msg_1', type: 'message', role: 'assistant', model, content: [] },
      }),
      event('content_block_start', { index: 0, content_block: { type: 'thinking', thinking: '' } }),
      event('content_block_delta', { index: 0, delta: { type: 'thinking_delta', thinking: 'Let me see.' } }),
      event('content_block_stop', { index: 0 }),
      event('ping'),
      event('content_block_start', { index: 1, content_block: { type: 'text', text: '' } }),
      ...words.map((text) => event('content_block_delta', { index: 1, delta: { type: 'text_delta', text } })),
      event('content_block_stop', { index: 1 }),
      event('message_delta', { delta: { stop_reason: 'end_turn' }, usage: { output_tokens: words.length } }),
      event('message_stop'),
    ])
  }
}

const MODEL_LIST = [
  { id: 'local/steady', name: 'Steady', created: 1, supported_parameters: ['tools'] },
  { id: 'local/steady:batch', name: 'Steady (batch)', created: 2, supported_parameters: ['tools'] },
  { id: 'local/poet', name: 'Poet', created: 3, supported_parameters: ['temperature'] },
  { id: 'local/fresh', created: 4, supported_parameters: ['temperature', 'tools'] },
]
