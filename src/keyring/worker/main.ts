/*
 * Answers each message with a refusal that carries the request's id and its method's name.
 */
import type { KeyringReply, KeyringRequest } from '#keyring/protocol.ts'

self.addEventListener('message', ({ data }: MessageEvent<KeyringRequest>) => {
  const reply: KeyringReply = { id: data.id, ok: false, error: `Unknown keyring method: ${data.method}` }
  self.postMessage(reply)
})
