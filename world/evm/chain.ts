import { formatUnits, isAddress, namehash, parseUnits, toHex, type Address } from 'viem'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { answerCalls } from '#world/jsonRpc.ts'
import type { Network } from '#world/networks.ts'
import { emptyChain } from './emptyChain.ts'
import { startEngine, type Engine } from './engine.ts'
import { createHistory, type EvmHistory, type EvmTransaction, type TokenTransfer } from './history.ts'
import { askNode } from './node.ts'
import { ENS_RESOLVER } from './places.ts'
import { TOKENS } from './tokens.ts'

export type EvmJob = (engine: Engine) => Promise<unknown>

export interface EvmChain extends Chain {
  network: Network
  /** What explorers know; nothing while nobody has done anything on this network. */
  history: () => Promise<EvmHistory | undefined>
  /** Starts the chain if need be, and resolves once every feature's contracts are placed. */
  engine: () => Promise<Engine>
  /** Runs a job when the chain starts, or now if it has. The node answers nobody until the job is done. */
  prepare: (job: EvmJob) => void
}

/** How often an idle network makes a block. */
const BLOCK_MS = 2_000

/** `isReal` says whether the first request starts anvil; otherwise the chain is empty until something is done on it. */
export function evmChain(network: Network, clock: Clock, isReal: () => boolean): EvmChain {
  const empty = emptyChain(network, clock)
  const jobs: EvmJob[] = []
  let anvil: Promise<Engine> | undefined
  let started: Promise<{ engine: Engine; history: EvmHistory }> | undefined
  let stopped = false
  let paused = false
  let beat: ReturnType<typeof setInterval> | undefined
  const start = async () => {
    const engine = await (anvil = startEngine(network, clock))
    for (const job of jobs.splice(0)) await job(engine)
    if (!stopped) beat = setInterval(() => void (paused || makeQuietBlock(engine)), BLOCK_MS).unref()
    return { engine, history: createHistory(engine) }
  }
  // What can't be made now is made at the next beat.
  const makeQuietBlock = ({ ask }: Engine) => ask('evm_mine').catch(() => {})
  const running = () => {
    if (stopped) throw new Error('this world has ended')
    return (started ??= start())
  }

  return {
    network,
    title: network.name,
    symbol: network.symbol,
    history: async () => (await started)?.history,
    engine: async () => (await running()).engine,
    prepare: (job) => {
      if (!started) return void jobs.push(job)
      started = started.then(async (chain) => {
        await job(chain.engine)
        return chain
      })
      started.catch(() => {}) // the next request reports it
    },
    transaction: async (id) => {
      const history = (await started)?.history
      const found = await history?.find(id)
      return found && { failed: found.failed, facts: tell(found, (await history?.moved(id)) ?? [], network) }
    },
    transactionsOf: async (address) =>
      ((await (await started)?.history.transactions(address)) ?? []).map(({ hash }) => hash),
    answer: ({ body }) =>
      answerCalls(body, async (call) =>
        isReal() || started ? askNode((await running()).engine, call, network) : empty(call),
      ),
    fund: async (address, amount, symbol = network.symbol) => {
      const { send, read, write } = (await running()).engine
      if (symbol === network.symbol) return send(address as Address, parseUnits(amount, 18))
      const token = TOKENS[network.id]?.find((one) => one.symbol === symbol)?.address ?? symbol
      if (!isAddress(token, { strict: false })) throw new Error(`${network.name} has no ${symbol}`)
      const decimals = await read<number>('Token', token, 'decimals')
      return write('Token', token, 'mint', [address, parseUnits(amount, decimals)])
    },
    name: async (name, owner) =>
      (await running()).engine.write('Names', ENS_RESOLVER, 'setAddr', [namehash(name), owner]),
    mining: async (on) => {
      paused = !on
      await (await running()).engine.ask('evm_setAutomine', [on])
      if (on) await (await running()).engine.ask('evm_mine')
    },
    mine: async (blocks) => {
      const { ask } = (await running()).engine
      if (blocks > 1) await ask('anvil_mine', [toHex(blocks - 1)])
      // The last block has the network's base fee again, and wallets price by it.
      return ask('evm_mine')
    },
    advance: async (ms) => {
      const engine = (await started)?.engine
      await engine?.ask('evm_increaseTime', [Math.floor(ms / 1_000)])
      if (!paused) await engine?.ask('evm_mine')
    },
    stop: () => {
      stopped = true
      clearInterval(beat)
      void anvil?.then((engine) => engine.stop()).catch(() => {})
    },
  }
}

function tell(
  one: EvmTransaction,
  moved: readonly TokenTransfer[],
  { symbol }: Network,
): Record<string, string> {
  return {
    Transaction: one.hash,
    From: one.from,
    To: one.to,
    Amount: `${formatUnits(one.value, 18)} ${symbol}`,
    ...Object.fromEntries(
      moved.map(({ token, amount, to }) => [
        `${formatUnits(amount, token.decimals)} ${token.symbol} moved to`,
        to,
      ]),
    ),
    Fee: `${formatUnits(one.feeWei, 18)} ${symbol}`,
    Block: String(one.block),
    Time: new Date(one.atMs).toUTCString(),
  }
}
