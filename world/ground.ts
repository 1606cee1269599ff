import type { Chain } from './chain.ts'
import { createClock, type Clock } from './clock.ts'
import { coins } from './coins/coins.ts'
import { evmChain, type EvmChain, type EvmJob } from './evm/chain.ts'
import { createMarket, type Market } from './market/table.ts'
import { NETWORKS } from './networks.ts'
import type { Service, Socket } from './service.ts'
import { solanaChain, type SolanaJob } from './solana/chain.ts'
import type { SolanaEngine } from './solana/engine.ts'

/** Adds one feature to a world. What it returns is the feature's handle, for tests and for other features. */
export type SetUp<Handle = void> = (ground: Ground) => Handle | Promise<Handle>

/** More test money for the button on /world. */
export interface FeatureGift {
  /** The addresses that get it. */
  form: RegExp
  /** "500 USDC on the exchange" */
  title: string
  give: (address: string) => unknown
}

export interface Link {
  title: string
  path: string
}

/** What a feature stands on, the same ledgers and prices for all so that they agree, and what it can add. */
export interface Ground {
  clock: Clock
  market: Market
  chains: ReadonlyMap<string, Chain>
  evmChains: ReadonlyMap<string, EvmChain>
  chain: (network: string) => Chain
  evm: (network: string) => EvmChain
  solana: () => Promise<SolanaEngine>

  /** Sets up a feature that this one needs, once for each world, and gives its handle. */
  use: <Handle>(setUp: SetUp<Handle>) => Promise<Handle>
  /**
   * An outside service at `/x/<name>`, and at `/x/<name>-1`, `-2`, …. Features may share a name, also with a chain: the
   * latest is asked first, and passes a path on by giving nothing.
   */
  service: (name: string, service: Service) => void
  /** The same for the app's own backend, at `/<name>`. */
  backend: (name: string, service: Service) => void
  /** A WebSocket at this path and below: `/x/relay-1`. */
  socket: (path: string, socket: Socket) => void
  /** A ledger of the feature's own; `fund`, nodes, explorer pages and switches follow. */
  addChain: (network: string, chain: Chain) => void
  /**
   * Places and seeds contracts when the network starts, before its first answer. Jobs run in the order of their set-ups.
   * A job uses the engine that it is given: `fund` and `engine()` of the same chain would wait for the job itself.
   */
  onEvm: (network: string, job: EvmJob) => void
  /** The same for Solana: program models, mints, accounts. */
  onSolana: (job: SolanaJob) => void
  /** Runs a job at this interval and whenever time is moved on, never twice at once: fills, payouts, expiry. */
  every: (ms: number, job: () => unknown) => void
  onClose: (end: () => void) => void
  gift: (gift: FeatureGift) => void
  /** A link on /world. */
  link: (link: Link) => void
}

/** What the features have added. */
interface Added {
  outside: Map<string, Service>
  backend: Map<string, Service>
  sockets: Map<string, Socket>
  advancing: (() => Promise<unknown>)[]
  closing: (() => void)[]
  gifts: FeatureGift[]
  links: Link[]
}

export function createGround(
  real: readonly string[] | undefined,
  threw: (where: string, error: unknown) => void,
): { ground: Ground; added: Added } {
  const clock = createClock()
  const inUse = new Set(['monad', 'ethereum', 'base'])
  const evmChains = new Map(
    NETWORKS.map((network) => {
      const isReal = () => real?.includes(network.id) ?? inUse.has(network.id)
      return [network.id, evmChain(network, clock, isReal)]
    }),
  )
  const solana = solanaChain(clock)
  const chains = new Map<string, Chain>([...evmChains, ['solana', solana], ...coins(clock)])
  const handles = new Map<SetUp<unknown>, Promise<unknown>>()
  const added: Added = {
    outside: new Map(),
    backend: new Map(),
    sockets: new Map(),
    advancing: [],
    closing: [],
    gifts: [],
    links: [],
  }

  const ground: Ground = {
    clock,
    market: createMarket(clock),
    chains,
    evmChains,
    chain: (network) => named(chains, network),
    evm: (network) => named(evmChains, network),
    solana: solana.engine,
    use: <Handle>(setUp: SetUp<Handle>) => {
      const handle = handles.get(setUp) ?? Promise.resolve(setUp(ground))
      handles.set(setUp, handle)
      return handle as Promise<Handle>
    },
    service: (name, service) =>
      void added.outside.set(name, before(service, added.outside.get(name) ?? chains.get(name)?.answer)),
    backend: (name, service) => void added.backend.set(name, before(service, added.backend.get(name))),
    socket: (path, socket) => void added.sockets.set(path, socket),
    addChain: (network, chain) => void chains.set(network, chain),
    onEvm: (network, job) => {
      inUse.add(network)
      ground.evm(network).prepare(job)
    },
    onSolana: solana.prepare,
    every: (ms, job) => {
      let running: Promise<unknown> | undefined
      const run = () =>
        (running ??= Promise.resolve()
          .then(job)
          .catch((error: unknown) => threw('A timed job', error))
          .finally(() => (running = undefined)))
      const timer = setInterval(() => void run(), ms).unref()
      added.closing.push(() => clearInterval(timer))
      // A run that began before the jump in time has not seen it.
      added.advancing.push(() => running?.then(run) ?? run())
    },
    onClose: (end) => void added.closing.push(end),
    gift: (gift) => void added.gifts.push(gift),
    link: (link) => void added.links.push(link),
  }
  return { ground, added }
}

function before(first: Service, second: Service | undefined): Service {
  return async (asked) => (await first(asked)) ?? second?.(asked)
}

function named<Found>(all: ReadonlyMap<string, Found>, network: string): Found {
  const found = all.get(network)
  if (!found) throw new Error(`There is no network ${network} here.`)
  return found
}
