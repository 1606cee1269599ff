import { onPluginEvent } from '#app/session/platform/nativeShell.ts'
import { asRecord, asText } from '#lib/asValue.ts'

export type SharedText =
  | { kind: 'url'; url: string }
  | { kind: 'evm' | 'solana'; address: string }
  | { kind: 'text'; text: string }

export const watchShareIn = (hear: (text: string) => void): (() => void) =>
  onPluginEvent('ShareIn', 'text', (event) => {
    const text = asText(asRecord(event)['text']).trim()
    if (text) hear(text)
  })

export function classifySharedText(text: string): SharedText {
  const [url] = /https?:\/\/[^\s<>"']+/i.exec(text) ?? []
  if (url) return { kind: 'url', url }
  const [evm] = /\b0x[\da-fA-F]{40}\b/.exec(text) ?? []
  if (evm) return { kind: 'evm', address: evm }
  const [solana] = /\b[1-9A-HJ-NP-Za-km-z]{32,44}\b/.exec(text) ?? []
  return solana ? { kind: 'solana', address: solana } : { kind: 'text', text: text.trim() }
}
