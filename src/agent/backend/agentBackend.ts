export interface ChatMessage {
  readonly role: 'system' | 'user' | 'assistant'
  readonly content: string
}

/** `fraction` runs from 0 to 1. */
export type LoadProgress = (fraction: number, text: string) => void

/** A model, on this device or in the cloud. The object itself is cheap and holds no state. */
export interface AgentBackend {
  readonly id: string
  readonly label: string
  /** Gets the full manual and the whole conversation. Otherwise: the compact prompt and a trimmed history. */
  readonly verbose: boolean
  /** For a backend that isn't `verbose` but writes its own tool calls: the turn skips the JSON picker. */
  readonly writesCalls?: boolean
  ready: () => boolean
  /** Downloads and loads what is needed to answer. */
  ensureReady: (progress?: LoadProgress) => Promise<void>
  /** Each piece is new text. An abort ends it without an error. */
  streamChat: (messages: readonly ChatMessage[], signal?: AbortSignal) => AsyncIterable<string>
  /** A reply constrained by a JSON schema, parsed; nothing when it doesn't parse. */
  completeJSON?: (messages: readonly ChatMessage[], schema: object, signal?: AbortSignal) => Promise<unknown>
}
