import type { Address } from 'viem'

import { createClock } from './clock.ts'
import { directory } from './directory.ts'
import { evmChain, type EvmChain } from './evm/chain.ts'
import { createFaults, type Fault, type Reply } from './faults.ts'
import { faucet } from './faucet.ts'
import { listen, type Incoming, type Listening, type ListenOptions } from './listen.ts'
import { coinGecko } from './market/coingecko.ts'
import { dexScreener } from './market/dexscreener.ts'
import { geckoTerminal } from './market/geckoterminal.ts'
import { createMarket } from './market/table.ts'
import { NETWORKS } from './networks.ts'
import type { Asked, Service } from './service.ts'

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
  /** Makes a service fail. Answers with the end of the fault. */
  fault: (service: string, fault: Fault) => () => void
  /** From now on the price stands still at this value. */
  price: (symbol: string, usd: number) => void
  /** Registers an ENS name. */
  name: (name: string, owner: string) => Promise<void>
  /** Stops and starts the making of blocks; transactions wait meanwhile. */
  mining: (network: string, on: boolean) => Promise<void>
  mine: (network: string, blocks?: number) => Promise<void>
  /** Requests that nothing here answers. A test that made one fails when it closes its world. */
  unknown: string[]
  /** The first parts of the paths that the world answers; all others belong to the app's own files. */
  paths: readonly string[]
  listen: (options?: ListenOptions) => Promise<Listening>
  close: () => void
}

export async function createWorld({
  real = ['monad', 'ethereum', 'base'],
}: WorldOptions = {}): Promise<World> {
  const clock = createClock()
  const market = createMarket(clock)
  const faults = createFaults()
  const unknown: string[] = []
  const closing: (() => void)[] = []
  const chains = new Map(
    NETWORKS.map((network) => [network.id, evmChain(network, clock, real.includes(network.id))]),
  )
  const chain = (network: string): EvmChain => {
    const found = chains.get(network)
    if (!found) throw new Error(`there is no network ${network} here`)
    return found
  }
  const fund: World['fund'] = (network, address, amount, token) =>
    chain(network).fund(address as Address, amount, token)

  const outside: Record<string, Service> = {
    dexscreener: dexScreener(market),
    geckoterminal: geckoTerminal(market),
    coingecko: coinGecko(market),
  }
  const backend: Record<string, Service> = { chains: directory, world: faucet(fund) }

  /** Who answers a path: a node, an outside service under /x, or the app's backend. */
  const find = (path: string): { name: string; rest: string; service: Service } | undefined => {
    const [, first = '', second = ''] = path.split('/')
    if (first === 'x' || first === 'rpc') {
      const node = chains.get(first === 'x' ? second.replace(/-\d$/, '') : second)
      const service = node
        ? ({ body }: Asked) => node.answer(body)
        : first === 'x'
          ? outside[second]
          : undefined
      return (
        service && {
          name: first === 'x' ? second : `rpc/${second}`,
          rest: path.slice(first.length + second.length + 2),
          service,
        }
      )
    }
    const service = backend[first]
    return service && { name: first, rest: path.slice(first.length + 1), service }
  }

  const answer = async (incoming: Incoming): Promise<Reply | undefined> => {
    const { method, url, body, type } = incoming
    const found = find(url.pathname)
    if (!found) return undefined
    const { name, rest, service } = found
    return faults.through(name, url.pathname, body, async () => {
      const reply = await service({
        method,
        path: rest,
        query: url.searchParams,
        body,
        type,
        origin: url.origin,
      })
      return reply ?? notHere(incoming)
    })
  }
  const notHere = ({ method, url }: Incoming): Response => {
    unknown.push(`${method} ${url.pathname}${url.search}`)
    return new Response(`Nothing in the local world answers ${method} ${url.pathname}`, { status: 501 })
  }

  const close = () => {
    for (const end of closing.splice(0)) end()
    for (const one of chains.values()) one.stop()
    if (unknown.length > 0)
      throw new Error(`Asked for what the local world does not have:\n${unknown.splice(0).join('\n')}`)
  }

  return {
    fetch: async (input, init) => {
      const request = new Request(
        input instanceof Request ? input : new URL(String(input), 'http://world.local'),
        init,
      )
      const incoming = {
        method: request.method,
        url: new URL(request.url),
        body: await request.text(),
        type: request.headers.get('content-type') ?? '',
      }
      const reply = (await untilAborted(answer(incoming), request.signal)) ?? notHere(incoming)
      if (reply === 'dropped') throw new TypeError('fetch failed')
      return reply === 'silence' ? untilAborted(new Promise<never>(() => {}), request.signal) : reply
    },
    fund,
    advance: async (ms) => {
      clock.push(ms)
      for (const one of chains.values()) {
        const engine = await one.running()
        await engine?.ask('evm_increaseTime', [Math.floor(ms / 1_000)])
        await engine?.ask('evm_mine')
      }
    },
    fault: faults.add,
    price: market.set,
    name: async (name, owner) => {
      await chain('ethereum').name(name, owner as Address)
    },
    mining: async (network, on) => {
      await (await chain(network).engine()).ask('evm_setAutomine', [on])
    },
    mine: async (network, blocks = 1) => {
      await (await chain(network).engine()).ask('anvil_mine', [`0x${blocks.toString(16)}`])
    },
    unknown,
    paths: ['x', 'rpc', ...Object.keys(backend)],
    listen: async (options) => {
      const listening = await listen(
        answer,
        notHere,
        (host) => unknown.push(`another host: ${host}`),
        options,
      )
      closing.push(listening.close)
      return { origin: listening.origin, close }
    },
    close,
  }
}

/** A fetch that was given up rejects, whatever the service is doing. */
function untilAborted<T>(work: Promise<T>, signal: AbortSignal): Promise<T> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(signal.reason as Error)
    if (signal.aborted) stop()
    signal.addEventListener('abort', stop, { once: true })
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', stop))
  })
}
