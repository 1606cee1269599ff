/*
 * Adapts the WebLLM runtime to the LocalEngine interface and narrows its model catalogue to pinned
 * entries. Chat replies pass from the runtime through pieces, which guards the runtime's lock, and
 * then through withoutThinking. Replies in JSON arrive whole and skip both.
 */
import type { ChatCompletionChunk, MLCEngineInterface, ModelRecord } from '@mlc-ai/web-llm'

import type { ChatMessage } from '#agent/backend/agentBackend.ts'

import { CHAT_SAMPLING, JSON_SAMPLING, type LocalEngine } from './loadedModel.ts'
import type { GpuModelPin } from './modelPins.ts'
import { withoutThinking } from './withoutThinking.ts'

export type GpuRuntime = Pick<MLCEngineInterface, 'chat' | 'interruptGenerate' | 'unload'>

/** The runtime's own catalogue follows branches. This one has only pinned models, at fixed commits. */
export function pinnedCatalogue(
  models: readonly ModelRecord[],
  pins: ReadonlyMap<string, GpuModelPin>,
): ModelRecord[] {
  return models.flatMap((record) => {
    const pin = pins.get(record.model_id)
    if (!pin) return []
    return {
      ...record,
      model: `${record.model.replace(/\/resolve\/.*$|\/+$/, '')}/resolve/${pin.revision}/`,
      model_lib: record.model_lib.replace('/main/', `/${pin.libCommit}/`),
      integrity: { ...pin.integrity, onFailure: 'error' },
    }
  })
}

export function gpuEngine(id: string, runtime: GpuRuntime, endWorker: () => void): LocalEngine {
  // The prefix also covers the 'Qwen3.5-…' ids. Thinking is switched off twice for them, by a line
  // in the prompt and by a request field.
  const request = (messages: readonly ChatMessage[]) =>
    id.startsWith('Qwen3')
      ? { messages: messages.map(withNoThink), extra_body: { enable_thinking: false } }
      : { messages: [...messages] }
  return {
    async *stream(messages, signal) {
      const chunks = await runtime.chat.completions.create({
        ...request(messages),
        ...CHAT_SAMPLING,
        stream: true,
      })
      yield* withoutThinking(pieces(chunks, runtime, signal))
    },
    complete: async (messages, schema) => {
      const { choices } = await runtime.chat.completions.create({
        ...request(messages),
        ...JSON_SAMPLING,
        response_format: { type: 'json_object', schema: JSON.stringify(schema) },
      })
      // With thinking switched off, the runtime opens the reply with an empty section.
      return (choices[0]?.message.content ?? '').replace(/^\s*<think>\s*<\/think>/, '')
    },
    // The worker is ended even when the runtime's own unload fails.
    unload: () => runtime.unload().finally(endWorker),
  }
}

function withNoThink(message: ChatMessage, at: number): ChatMessage {
  return at === 0 && message.role === 'system'
    ? { ...message, content: `${message.content}\n/no_think` }
    : message
}

async function* pieces(
  chunks: AsyncIterable<ChatCompletionChunk>,
  runtime: GpuRuntime,
  signal?: AbortSignal,
) {
  const reader = chunks[Symbol.asyncIterator]()
  // True only while a piece is in the consumer's hands. If the consumer stops there, the generator
  // resumes in the finally block with the flag still set. After a normal end, or when next()
  // itself throws, it is false and nothing is drained.
  let isLeftEarly = false
  try {
    for (let next = await reader.next(); !next.done; next = await reader.next()) {
      isLeftEarly = true
      if (signal?.aborted) return
      yield next.value.choices[0]?.delta.content ?? ''
      isLeftEarly = false
    }
  } finally {
    // The runtime holds its lock until a stream is read to its end: the next question would hang.
    if (isLeftEarly) {
      runtime.interruptGenerate()
      while (!(await reader.next()).done);
    }
  }
}
