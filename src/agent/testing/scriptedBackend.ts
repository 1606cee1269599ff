import type { AgentBackend, ChatMessage } from '#agent/backend/agentBackend.ts'

/** A model that gives these replies in turn, and notes what it was sent. `null` says nothing until it is stopped. */
export function scriptedBackend(
  ...replies: (string | Error | null)[]
): AgentBackend & { sent: (readonly ChatMessage[])[] } {
  const sent: (readonly ChatMessage[])[] = []
  return {
    id: 'scripted',
    label: 'Scripted',
    verbose: true,
    sent,
    ready: () => true,
    ensureReady: async () => undefined,
    async *streamChat(messages, signal) {
      sent.push(messages)
      const reply = replies.shift()
      if (reply instanceof Error) throw reply
      if (reply === null) await new Promise((resolve) => signal?.addEventListener('abort', resolve))
      yield reply ?? ''
    },
  }
}
