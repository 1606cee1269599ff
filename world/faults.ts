import { callsIn } from './requests.ts'

/** What a service does wrong. Without `times` it hits one request. */
export interface Fault {
  /** Hits only requests whose path or called method contains this. */
  on?: string | RegExp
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

const SEND = 'eth_sendRawTransaction'
const refuse = (on: string | RegExp, code: number, message: string): Fault => ({
  on,
  refuse: { code, message },
})

/** Faults that happen out there, ready to use, in the words of the nodes: the app decides by their text. */
export const FAULTS = {
  sentThenDropped: { on: /send(Raw)?Transaction/, acceptThenDrop: true },
  dropped: { drop: true },
  silent: { silent: true },
  slow: { delayMs: 5_000 },
  busy: { status: 503 },
  tooManyRequests: { status: 429 },
  badGateway: { status: 502, garbage: true },
  wrongChain: { on: 'eth_chainId', result: '0x1' },
  alreadyKnown: refuse(SEND, -32000, 'already known'),
  nonceTooLow: refuse(SEND, -32000, 'nonce too low: next nonce 8, tx nonce 7'),
  underpriced: refuse(SEND, -32000, 'replacement transaction underpriced'),
  feeTooLow: refuse(
    SEND,
    -32000,
    'max fee per gas less than block base fee: address 0x0000000000000000000000000000000000000001, maxFeePerGas: 1, baseFee: 100000000000',
  ),
  noFunds: refuse(
    SEND,
    -32000,
    'insufficient funds for gas * price + value: balance 0, tx cost 21000, overshot 21000',
  ),
  noGasEstimate: refuse('eth_estimateGas', 3, 'execution reverted'),
  blockhashNotFound: refuse('sendTransaction', -32002, 'Transaction simulation failed: Blockhash not found'),
  nodeBehind: refuse(/get|send/, -32005, 'Node is behind by 212 slots'),
} satisfies Record<string, Fault>

export type FaultName = keyof typeof FAULTS

/** "sentThenDropped" as "sent then dropped", for people. */
export function faultNames(): [string, string][] {
  return Object.keys(FAULTS).map((name) => [
    name,
    name.replaceAll(/[A-Z]/g, (one) => ` ${one.toLowerCase()}`),
  ])
}

export type Reply = Response | 'silence' | 'dropped'

interface Active {
  service: string
  fault: Fault
  left: number
  end: () => void
}

export interface Faults {
  /** Names a service ("monad-1"), all nodes of a chain ("monad") or a backend path ("rpc/monad"). Answers with the end of the fault. */
  add: (service: string, fault: Fault) => () => void
  active: () => readonly Active[]
  /** Answers for the service, or lets it answer. */
  through: (request: Passing, answer: () => Promise<Reply>) => Promise<Reply>
}

interface Passing {
  service: string
  path: string
  body: string
}

export function createFaults(): Faults {
  const active = new Set<Active>()

  const next = (service: string, asked: string): Fault | undefined => {
    for (const one of active) {
      const named =
        service === one.service || service.startsWith(`${one.service}-`) || service === `rpc/${one.service}`
      if (!named || !fits(one.fault, asked)) continue
      one.left--
      if (one.left <= 0) active.delete(one)
      return one.fault
    }
    return undefined
  }

  return {
    add: (service, fault) => {
      const end = () => void active.delete(one)
      const one = { service, fault, left: fault.times ?? 1, end }
      active.add(one)
      return end
    },
    active: () => [...active],
    through: async ({ service, path, body }, answer) => {
      const fault = next(service, `${path} ${callsIn(body).join(' ')}`)
      if (!fault) return answer()
      if (fault.delayMs !== undefined) await new Promise((resolve) => setTimeout(resolve, fault.delayMs))
      if (fault.silent) return 'silence'
      if (fault.drop || fault.acceptThenDrop) {
        if (fault.acceptThenDrop) await answer()
        return 'dropped'
      }
      if (fault.garbage)
        return new Response('<html><body>Bad gateway</body></html>', {
          status: fault.status ?? 200,
          headers: { 'content-type': 'text/html' },
        })
      if (fault.status !== undefined) return new Response('', { status: fault.status })
      if (fault.refuse || 'result' in fault) return rpcReply(body, fault)
      return answer()
    },
  }
}

function fits({ on = '' }: Fault, asked: string): boolean {
  return typeof on === 'string' ? asked.includes(on) : on.test(asked)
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
