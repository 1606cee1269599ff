import { controls } from './controls.ts'
import type { Engine } from './evm/engine.ts'
import { createFaults, type Fault, type Reply } from './faults.ts'
import { ALWAYS, FEATURES, type FeatureName, type Handle } from './features.ts'
import { createGround } from './ground.ts'
import { listen, type Incoming, type Listening, type ListenOptions } from './listen.ts'
import { callsIn, type WorldRequest } from './requests.ts'
import type { Service } from './service.ts'
import type { SolanaEngine } from './solana/engine.ts'

export interface WorldOptions {
  /** The features of `features.ts` to set up, beside those that every wallet asks for when it opens. */
  with?: readonly FeatureName[]
  /**
   * Networks that run a real EVM from the first request on; by default those on which a feature places something. The
   * others are empty chains until something is funded there.
   */
  real?: readonly string[]
  /** Hears of each unknown path and each service that throws, instead of `close` failing with them. */
  onProblem?: (problem: string) => void
}

export interface World {
  /** Takes requests to any host and answers by their path, so it fits wherever a client takes a fetch. */
  fetch: typeof globalThis.fetch
  /** Pays test money: `fund('monad', address, '12.5')`, `fund('base', address, '100', 'USDC')`. */
  fund: (network: string, address: string, amount: string, token?: string) => Promise<string>
  /** Moves the world's time forward: blocks, prices and charts. */
  advance: (ms: number) => Promise<void>
  /** Makes a service fail; FAULTS has what happens out there. Answers with the end of the fault. */
  fault: (service: string, fault: Fault) => () => void
  /** From now on the price stands still at this value. */
  price: (symbol: string, usd: number) => void
  /** Registers a name: `alice.eth`, `alice.sol`. */
  name: (name: string, owner: string) => Promise<void>
  /** Stops and starts the making of blocks; transactions wait meanwhile. */
  mining: (network: string, on: boolean) => Promise<void>
  mine: (network: string, blocks?: number) => Promise<void>
  /** The network's next payment is taken by its nodes and fails in its block. Not on EVM networks and Solana. */
  failNext: (network: string) => void
  /** What was asked, oldest first. */
  requests: readonly WorldRequest[]
  /** Requests that nothing here answers, and services that threw. A test that caused one fails when it closes its world. */
  problems: string[]
  /** What a feature's set-up returned: its own switches and addresses. */
  feature: <Name extends FeatureName>(name: Name) => Handle<Name>
  /** The engines themselves, for tests that place a contract or write an account. */
  evm: (network: string) => Promise<Engine>
  solana: () => Promise<SolanaEngine>
  /** The first parts of the paths that the world answers; all others belong to the app's own files. */
  paths: readonly string[]
  listen: (options?: ListenOptions) => Promise<Listening>
  close: () => void
}

/** Name services and the chains that keep them. */
const NAMES: Readonly<Record<string, string>> = { eth: 'ethereum', sol: 'solana' }
const REQUESTS_KEPT = 5_000

export async function createWorld(options: WorldOptions = {}): Promise<World> {
  const faults = createFaults()
  const requests: WorldRequest[] = []
  const problems: string[] = []
  let isClosed = false
  const { onProblem = (problem) => void problems.push(problem) } = options
  const report = (problem: string) => {
    // Closing cuts off what is under way, which is no fault of a service.
    if (!isClosed) onProblem(problem)
  }
  const threw = (where: string, error: unknown) =>
    report(`${where} threw ${error instanceof Error ? error.stack : String(error)}`)

  const { ground, added } = createGround(options.real, threw)
  const { clock, market, chains, chain } = ground
  const handles = new Map<FeatureName, unknown>()
  for (const setUp of ALWAYS) await ground.use(setUp)
  for (const name of options.with ?? [])
    handles.set(name, await ground.use<unknown>((await FEATURES[name]()).setUp))

  const close = () => {
    isClosed = true
    for (const end of added.closing.splice(0)) end()
    for (const one of chains.values()) one.stop?.()
    if (problems.length > 0)
      throw new Error(`In the local world:\n${[...new Set(problems.splice(0))].slice(0, 10).join('\n')}`)
  }
  const world: World = {
    fetch: async (input, init) => {
      const request = new Request(
        input instanceof Request ? input : new URL(String(input), 'http://world.local'),
        init,
      )
      const { method, headers, signal } = request
      const incoming = {
        method,
        headers,
        url: new URL(request.url),
        bytes: Buffer.from(await request.arrayBuffer()),
      }
      const reply = (await untilAborted(answer(incoming), signal)) ?? notHere(incoming)
      if (reply === 'dropped') throw new TypeError('fetch failed')
      return reply === 'silence' ? untilAborted(new Promise<never>(() => {}), signal) : reply
    },
    fund: (network, address, amount, token) => chain(network).fund(address, amount, token),
    advance: async (ms) => {
      clock.push(ms)
      await Promise.all([...chains.values()].map(async (one) => one.advance?.(ms)))
      for (const listener of added.advancing) await listener()
    },
    fault: faults.add,
    price: market.set,
    name: async (name, owner) => {
      const keeper = chains.get(NAMES[name.split('.').at(-1) ?? ''] ?? '')
      if (!keeper?.name) throw new Error(`Nobody keeps names like ${name} here.`)
      await keeper.name(name, owner)
    },
    mining: async (network, on) => {
      await chain(network).mining(on)
    },
    mine: async (network, blocks = 1) => {
      await chain(network).mine(blocks)
    },
    failNext: (network) => {
      const { failNext, title } = chain(network)
      if (!failNext) throw new Error(`No payment can be made to fail in a block of ${title} here.`)
      failNext()
    },
    requests,
    problems,
    feature: (name) => {
      if (!handles.has(name)) throw new Error(`This world was not created with ${name}.`)
      return handles.get(name) as never
    },
    evm: (network) => ground.evm(network).engine(),
    solana: ground.solana,
    paths: [],
    listen: async (where) => {
      const outside = (host: string) => report(`A page asked for another host: ${host}`)
      const socket = ({ pathname }: URL) =>
        [...added.sockets].find(([path]) => `${pathname}/`.startsWith(`${path}/`))?.[1] ??
        chains.get(chainAt(pathname.split('/')[2]))?.socket
      const listening = await listen({ answer, socket, notHere, outside, threw }, where)
      added.closing.push(listening.close)
      return { origin: listening.origin, close }
    },
    close,
  }

  const { outside, backend, gifts, links } = added
  ground.backend('world', controls({ world, faults, chains, services: [...outside.keys()], gifts, links }))
  const socketRoots = [...added.sockets.keys()].map((path) => path.split('/')[1] ?? '')
  world.paths = [...new Set(['x', 'rpc', ...backend.keys(), ...socketRoots])]

  /** Who answers a path: a node, an outside service under /x, or the app's backend. */
  const find = (path: string): { name: string; rest: string; service: Service } | undefined => {
    const [, first = '', second = ''] = path.split('/')
    if (first === 'x' || first === 'rpc') {
      const service =
        first === 'x'
          ? (outside.get(second) ?? outside.get(chainAt(second)) ?? chains.get(chainAt(second))?.answer)
          : chains.get(second)?.answer
      const name = first === 'x' ? second : `rpc/${second}`
      return service && { name, rest: path.slice(first.length + second.length + 2), service }
    }
    const service = backend.get(first)
    return service && { name: first, rest: path.slice(first.length + 1), service }
  }

  async function answer({ method, url, headers, bytes }: Incoming): Promise<Reply | undefined> {
    const body = bytes.toString()
    const found = find(url.pathname)
    if (!found) return undefined
    const { name, rest, service } = found
    const request: WorldRequest = {
      service: name,
      method,
      url: url.pathname + url.search,
      headers,
      body,
      calls: callsIn(body),
    }
    if (name !== 'world') requests.push(request)
    if (requests.length > REQUESTS_KEPT) requests.shift()
    const passing = { service: name, path: url.pathname, body }
    const reply = await faults.through(passing, async () => {
      const asked = { method, path: rest, query: url.searchParams, headers, body, bytes, origin: url.origin }
      try {
        return (await service(asked)) ?? notHere({ method, url })
      } catch (error) {
        threw(`${method} ${url.pathname}`, error)
        return new Response('This service of the local world has a fault.', { status: 500 })
      }
    })
    request.ended = reply instanceof Response ? reply.status : reply
    return reply
  }

  function notHere({ method, url }: Pick<Incoming, 'method' | 'url'>): Response {
    report(`Nothing answers ${method} ${url.pathname}${url.search}`)
    return new Response(`Nothing in the local world answers ${method} ${url.pathname}`, { status: 501 })
  }

  return world
}

/** A chain has several nodes, told apart by a number: "monad-2". */
const chainAt = (node = '') => node.replace(/-\d$/, '')

/** A fetch that was given up rejects, whatever the service is doing. */
function untilAborted<T>(work: Promise<T>, signal: AbortSignal): Promise<T> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(signal.reason as Error)
    if (signal.aborted) stop()
    signal.addEventListener('abort', stop, { once: true })
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', stop))
  })
}
