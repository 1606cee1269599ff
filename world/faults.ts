/** What a service does wrong. Without `times` it hits one request. */
export interface Fault {
  /** Hits only requests whose method or path contains this text. */
  on?: string
  times?: number
  /** Waits this long before anything else. */
  delayMs?: number
  /** Answers with this HTTP status. */
  status?: number
  /** Answers with something that is no JSON. */
  garbage?: boolean
  /** Takes the request and never answers. */
  silent?: boolean
  /** The connection breaks before the service has read the request. */
  drop?: boolean
  /** The service does what was asked, then the connection breaks: money has moved and nobody was told. */
  acceptThenDrop?: boolean
  /** Refuses the call as a node does, with its wording. */
  refuse?: { code: number; message: string }
  /** Answers the call with this result: a wrong chain id, an old balance. */
  result?: unknown
}

export type Reply = Response | 'silence' | 'dropped'

/** A browser repeats a request by itself, at once and unchanged, when a kept connection breaks. */
const REPETITION_MS = 100

export interface Faults {
  /** Names a service ("monad-1"), all nodes of a chain ("monad") or a backend path ("rpc/monad"). Answers with the end of the fault. */
  add: (service: string, fault: Fault) => () => void
  /** Answers for the service, or lets it answer. */
  through: (service: string, path: string, body: string, answer: () => Promise<Reply>) => Promise<Reply>
}

export function createFaults(): Faults {
  const active = new Set<{ service: string; fault: Fault; left: number }>()
  const broken = new Map<string, { at: number; fault: Fault }>()

  const next = (service: string, asked: string, key: string): Fault | undefined => {
    const last = broken.get(key)
    if (last && Date.now() - last.at < REPETITION_MS) return last.fault
    for (const one of active) {
      const named =
        service === one.service || service.startsWith(`${one.service}-`) || service === `rpc/${one.service}`
      if (!named || (one.fault.on !== undefined && !asked.includes(one.fault.on))) continue
      one.left--
      if (one.left <= 0) active.delete(one)
      return one.fault
    }
    return undefined
  }

  return {
    add: (service, fault) => {
      const one = { service, fault, left: fault.times ?? 1 }
      active.add(one)
      return () => void active.delete(one)
    },
    through: async (service, path, body, answer) => {
      const key = `${service} ${path} ${body}`
      const fault = next(service, `${path} ${methodsIn(body)}`, key)
      if (!fault) return answer()
      if (fault.delayMs !== undefined) await new Promise((resolve) => setTimeout(resolve, fault.delayMs))
      if (fault.silent) return 'silence'
      if (fault.drop || fault.acceptThenDrop) {
        if (fault.acceptThenDrop) await answer()
        broken.set(key, { at: Date.now(), fault })
        return 'dropped'
      }
      if (fault.status !== undefined) return new Response('', { status: fault.status })
      if (fault.garbage)
        return new Response('<html><body>Bad gateway</body></html>', {
          headers: { 'content-type': 'text/html' },
        })
      if (fault.refuse || 'result' in fault) return rpcReply(body, fault)
      return answer()
    },
  }
}

function methodsIn(body: string): string {
  return [...body.matchAll(/"method"\s*:\s*"(\w+)"/g)].map(([, method]) => method).join(' ')
}

function rpcReply(body: string, fault: Fault): Response {
  const parsed = JSON.parse(body) as { id?: unknown } | { id?: unknown }[]
  const reply = ({ id = null }: { id?: unknown }) => ({
    jsonrpc: '2.0',
    id,
    ...(fault.refuse ? { error: fault.refuse } : { result: fault.result }),
  })
  return Response.json(Array.isArray(parsed) ? parsed.map(reply) : reply(parsed))
}
