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

/** A socket that somebody opened. It gives what to do with each message that comes. */
export type Socket = (wire: { send: (text: string) => void; close: () => void }) => (text: string) => void

/** Answers, or gives nothing for a path that it does not know. */
export type Service = (asked: Asked) => Promise<Response | undefined> | Response | undefined
