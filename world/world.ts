import type { Chain } from './chain.ts'
import { createClock } from './clock.ts'
import { coins } from './coins/coins.ts'
import { controls } from './controls.ts'
import { evmChain } from './evm/chain.ts'
import { createFaults, type Fault, type Reply } from './faults.ts'
import { listen, type Incoming, type Listening, type ListenOptions } from './listen.ts'
import { createMarket } from './market/table.ts'
import { NETWORKS } from './networks.ts'
import { callsIn, type WorldRequest } from './requests.ts'
import type { Service } from './service.ts'
import { backendServices, outsideServices } from './services.ts'
import { solanaChain } from './solana/chain.ts'

export interface WorldOptions {
  /** Networks that run a real EVM from the first request on. The others are empty chains until something is funded there. */
  real?: readonly string[]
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
  /** What was asked, oldest first. */
  requests: readonly WorldRequest[]
  /** Requests that nothing here answers. A test that made one fails when it closes its world. */
  unknown: string[]
  /** The first parts of the paths that the world answers; all others belong to the app's own files. */
  paths: readonly string[]
  listen: (options?: ListenOptions) => Promise<Listening>
  close: () => void
}

/** Name services and the chains that keep them. */
const NAMES: Readonly<Record<string, string>> = { eth: 'ethereum', sol: 'solana' }
const REQUESTS_KEPT = 5_000

export async function createWorld({
  real = ['monad', 'ethereum', 'base'],
}: WorldOptions = {}): Promise<World> {
  const clock = createClock()
  const market = createMarket(clock)
  const faults = createFaults()
  const requests: WorldRequest[] = []
  const unknown: string[] = []
  const closing: (() => void)[] = []
  const evm = new Map(
    NETWORKS.map((network) => [network.id, evmChain(network, clock, real.includes(network.id))]),
  )
  const chains = new Map<string, Chain>([...evm, ['solana', solanaChain(clock)], ...coins(clock)])
  const chain = (network: string): Chain => {
    const found = chains.get(network)
    if (!found) throw new Error(`There is no network ${network} here.`)
    return found
  }

  const close = () => {
    for (const end of closing.splice(0)) end()
    for (const one of chains.values()) one.stop?.()
    if (unknown.length > 0)
      throw new Error(`Asked for what the local world does not have:\n${unknown.splice(0).join('\n')}`)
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
    requests,
    unknown,
    paths: [],
    listen: async (options) => {
      const outside = (host: string) => unknown.push(`another host: ${host}`)
      const socket = ({ pathname }: URL) => chains.get(chainAt(pathname.split('/')[2]))?.socket
      const listening = await listen({ answer, socket, notHere, outside }, options)
      closing.push(listening.close)
      return { origin: listening.origin, close }
    },
    close,
  }

  const ground = { market, evm, chains }
  const outside = outsideServices(ground)
  const backend: Record<string, Service> = {
    ...backendServices(ground),
    world: controls({ world, faults, chains, services: Object.keys(outside) }),
  }
  world.paths = ['x', 'rpc', ...Object.keys(backend)]

  /** Who answers a path: a node, an outside service under /x, or the app's backend. */
  const find = (path: string): { name: string; rest: string; service: Service } | undefined => {
    const [, first = '', second = ''] = path.split('/')
    if (first === 'x' || first === 'rpc') {
      const node = chains.get(first === 'x' ? chainAt(second) : second)
      const service = node?.answer ?? (first === 'x' ? outside[second] : undefined)
      const name = first === 'x' ? second : `rpc/${second}`
      return service && { name, rest: path.slice(first.length + second.length + 2), service }
    }
    const service = backend[first]
    return service && { name: first, rest: path.slice(first.length + 1), service }
  }

  async function answer({
    method,
    url,
    headers,
    bytes,
    isKept = false,
  }: Incoming): Promise<Reply | undefined> {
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
    const passing = { service: name, path: url.pathname, body, isKept }
    const reply = await faults.through(passing, async () => {
      const asked = { method, path: rest, query: url.searchParams, headers, body, bytes, origin: url.origin }
      return (await service(asked)) ?? notHere({ method, url })
    })
    request.ended = reply instanceof Response ? reply.status : reply
    return reply
  }

  function notHere({ method, url }: Pick<Incoming, 'method' | 'url'>): Response {
    unknown.push(`${method} ${url.pathname}${url.search}`)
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
