/*
 * Runs two trials on a loaded model and returns each result as text ready to show. chatProbe
 * streams a free answer and measures its speed; toolProbe asks for an action under a JSON schema
 * and judges which tool came back. Errors of the runtime pass on to the caller.
 */
import type { Wllama } from '@wllama/wllama'

import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

const text = { type: 'string' }
/**
 * Builds the schema of one tool call. call('none') accepts {"tool":"none"} and nothing else, as
 * further properties are refused.
 */
const call = (tool: string, properties: object = {}, required: string[] = []) => ({
  type: 'object',
  properties: { tool: { const: tool }, ...properties },
  required: ['tool', ...required],
  additionalProperties: false,
})
const SCHEMA = {
  anyOf: [
    call('swap', { from: text, to: text, amount: text }, ['from', 'to']),
    call('send', { token: text, amount: text, to: text }),
    call('none'),
  ],
}

export const TOOL_QUESTION = 'swap half my SOL to USDC'

export const secondsSince = (start: number): number => (performance.now() - start) / 1000

export async function chatProbe(
  runtime: Wllama,
  question: string,
  onText: (text: string) => void,
): Promise<string> {
  const start = performance.now()
  const pieces: string[] = []
  const chunks = await runtime.createChatCompletion({
    messages: [{ role: 'user', content: question }],
    max_tokens: 120,
    temperature: 0.3,
    stream: true,
  })
  for await (const { choices } of chunks) {
    const piece = choices[0]?.delta.content
    // Chunks without text are skipped, so they don't count towards the rate.
    if (!piece) continue
    pieces.push(piece)
    onText(pieces.join(''))
  }
  const seconds = secondsSince(start)
  // Takes each chunk for one token. The clock started before the request, so reading the prompt
  // counts too: 60 chunks in 4 seconds give 15.0.
  const rate = (pieces.length / seconds).toFixed(1)
  return `${pieces.join('')}\n\n[${pieces.length} chunks in ${seconds.toFixed(1)}s ≈ ${rate} tok/s]`
}

export async function toolProbe(runtime: Wllama): Promise<string> {
  const start = performance.now()
  const { choices } = await runtime.createChatCompletion({
    messages: [
      {
        role: 'system',
        content:
          'You are a wallet assistant. The user holds 2.0 SOL and 150 USDC. Reply ONLY with the JSON action.',
      },
      { role: 'user', content: TOOL_QUESTION },
    ],
    max_tokens: 80,
    temperature: 0,
    response_format: {
      type: 'json_schema',
      json_schema: { name: 'wallet_action', schema: SCHEMA, strict: true },
    },
  })
  // A reply without content becomes '', which then fails to parse and is reported as invalid JSON.
  const reply = choices[0]?.message.content ?? ''
  return `${reply}\n\n${verdictOn(reply)} — ${secondsSince(start).toFixed(1)}s`
}

function verdictOn(reply: string): string {
  const parsed = attempt((): unknown => JSON.parse(reply))
  // JSON itself has no undefined, so this value can only mean that parsing failed.
  if (parsed === undefined) return '❌ NOT valid JSON'
  const { tool } = asRecord(parsed)
  return tool === 'swap'
    ? '✅ schema-valid AND semantically right'
    : `⚠️ schema-valid but tool=${String(tool)}`
}
