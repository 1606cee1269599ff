/** A request to one service: its path begins behind the service's own name. */
export interface Asked {
  method: string
  path: string
  query: URLSearchParams
  headers: Headers
  body: string
  /** The same, for services that don't take texts. */
  bytes: Buffer
  /** Where this world is reached. */
  origin: string
}

/** One open WebSocket, seen from the service. */
export interface Wire {
  url: URL
  send: (text: string) => void
  close: () => void
  onClose: (listener: () => void) => void
}

/** Called for each connection; returns the handler of its messages. */
export type Socket = (wire: Wire) => (text: string) => unknown

/** Answers, or gives nothing for a path that it does not know. */
export type Service = (asked: Asked) => Promise<Response | undefined> | Response | undefined
