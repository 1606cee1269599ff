/*
 * Loads a pinned model file into the wllama runtime and wraps that runtime as a LocalEngine.
 * openCpuEngine hands out an engine only once the model is loaded. Both kinds of reply then share
 * the one runtime, until unload ends it.
 */
import type { Wllama } from '@wllama/wllama'

import type { ChatMessage, LoadProgress } from '#agent/backend/agentBackend.ts'

import { createCpuRuntime } from './cpuRuntime.ts'
import { isLowMemoryDevice } from './device.ts'
import { CHAT_SAMPLING, CONTEXT_TOKENS, JSON_SAMPLING, type LocalEngine } from './loadedModel.ts'
import type { CpuModelPin } from './modelPins.ts'
import { verifiedModelFile } from './verifiedModelFile.ts'

export async function openCpuEngine(pin: CpuModelPin, progress: LoadProgress): Promise<LocalEngine> {
  const runtime = createCpuRuntime()
  try {
    // The inner await finishes first: the file has to come out of verifiedModelFile before the
    // runtime is given it.
    await runtime.loadModel([await verifiedModelFile(runtime.modelManager, pin, progress)], {
      n_ctx: CONTEXT_TOKENS,
      n_batch: 128,
      // Else every layer moves to the GPU where there is one.
      n_gpu_layers: 0,
      ...(isLowMemoryDevice() && { cache_type_k: 'q8_0' }),
    })
    return engineOf(runtime)
  } catch (error) {
    // The caller gets no engine to unload after a failure, so the runtime is ended here. An error
    // from exit is swallowed, else it would hide the one that explains the failed load.
    await runtime.exit().catch(() => undefined)
    throw error
  }
}

function engineOf(runtime: Wllama): LocalEngine {
  const request = (messages: readonly ChatMessage[], abortSignal?: AbortSignal) => ({
    messages: [...messages],
    ...(abortSignal && { abortSignal }),
  })
  return {
    async *stream(messages, signal) {
      const chunks = await runtime.createChatCompletion({
        ...request(messages, signal),
        ...CHAT_SAMPLING,
        stream: true,
      })
      for await (const { choices } of chunks) {
        const piece = choices[0]?.delta.content
        // After an abort it reads on to the runtime's own error, which would otherwise go unhandled.
        if (piece && !signal?.aborted) yield piece
      }
    },
    complete: async (messages, schema, signal) => {
      const { choices } = await runtime.createChatCompletion({
        ...request(messages, signal),
        ...JSON_SAMPLING,
        response_format: {
          type: 'json_schema',
          json_schema: { name: 'wallet_action', schema, strict: true },
        },
      })
      // A reply without choices becomes an empty text, which the caller then fails to parse as
      // JSON.
      return choices[0]?.message.content ?? ''
    },
    unload: () => runtime.exit(),
  }
}
