import { isUserError } from '#lib/UserError.ts'

import { type HelloTradeConnection, LINE_DOWN } from './HelloTradeConnection.ts'
import { backoffMs } from './sockets.ts'

/** Empty while it is connecting. */
export interface Line {
  readonly live?: HelloTradeConnection
  readonly error?: unknown
}

/** A connection that breaks sooner counts as a failure, so that a flapping gateway isn't asked every second. */
const STEADY_MS = 15_000

/**
 * Replaces the connection whenever its line breaks. A refused login is not tried again: each attempt may ask the person
 * for their passkey.
 */
export function stayConnected(
  create: () => HelloTradeConnection,
  onChange: (line: Line) => void,
): () => void {
  let current: HelloTradeConnection | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let failures = 0

  const retry = () => (timer = setTimeout(() => void connect(), backoffMs(failures++)))
  async function connect() {
    const connection = (current = create())
    try {
      await connection.connect()
    } catch (error) {
      connection.close()
      if (current !== connection) return
      onChange({ error })
      if (isUserError(error, LINE_DOWN)) retry()
      return
    }
    if (current !== connection) return
    const sinceMs = Date.now()
    connection.onDrop(() => {
      if (Date.now() - sinceMs >= STEADY_MS) failures = 0
      onChange({})
      retry()
    })
    onChange({ live: connection })
  }

  void connect()
  return () => {
    clearTimeout(timer)
    current?.close()
    current = undefined
  }
}
