import { formatUnits, namehash, parseUnits, toHex, type Address, type Hex } from 'viem'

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

export interface EvmChain extends Chain {
  network: Network
  /** What explorers know; nothing while nobody has done anything on this network. */
  history: () => Promise<EvmHistory | undefined>
  /** Calls one of the world's own contracts and pays for it. Rejects when the contract refuses. */
  pay: (contract: string, at: Address, name: string, args: readonly unknown[]) => Promise<Hex>
}

/** How often an idle network makes a block. */
const BLOCK_MS = 2_000

export function evmChain(network: Network, clock: Clock, real: boolean): EvmChain {
  const empty = emptyChain(network, clock)
  let started: Promise<{ engine: Engine; history: EvmHistory }> | undefined
  let stopped = false
  let paused = false
  let beat: ReturnType<typeof setInterval> | undefined
  const start = async () => {
    const engine = await startEngine(network, clock)
    if (stopped) engine.stop()
    else beat = setInterval(() => void (paused || makeQuietBlock(engine)), BLOCK_MS).unref()
    return { engine, history: createHistory(engine) }
  }
  /** Without a fee of its own, each empty block would be cheaper than the last, down to nothing. */
  const makeQuietBlock = ({ many }: Engine) =>
    many([
      ['anvil_setNextBlockBaseFeePerGas', [toHex(network.baseFee)]],
      ['evm_mine', []],
    ]).catch(() => {}) // what can't be made now is made at the next beat
  const running = () => {
    if (stopped) throw new Error('this world has ended')
    return (started ??= start())
  }

  return {
    network,
    title: network.name,
    symbol: network.symbol,
    history: async () => (await started)?.history,
    pay: async (contract, at, name, args) => {
      const { send, call } = (await running()).engine
      return send(at, 0n, await call(contract, name, args))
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
        real || started ? askNode((await running()).engine, call) : empty(call),
      ),
    fund: async (address, amount, symbol = network.symbol) => {
      const { send, call } = (await running()).engine
      if (symbol === network.symbol) return send(address as Address, parseUnits(amount, 18))
      const token = (TOKENS[network.id] ?? []).find(
        (one) => one.symbol === symbol || one.address.toLowerCase() === symbol.toLowerCase(),
      )
      if (!token) throw new Error(`${network.name} has no ${symbol}`)
      const mint = await call('Token', 'mint', [address, parseUnits(amount, token.decimals)])
      return send(token.address, 0n, mint)
    },
    name: async (name, owner) => {
      const { send, call } = (await running()).engine
      await send(ENS_RESOLVER, 0n, await call('Names', 'setAddr', [namehash(name), owner]))
    },
    mining: async (on) => {
      paused = !on
      await (await running()).engine.ask('evm_setAutomine', [on])
      if (on) await (await running()).engine.ask('evm_mine')
    },
    mine: async (blocks) => (await running()).engine.ask('anvil_mine', [`0x${blocks.toString(16)}`]),
    advance: async (ms) => {
      const engine = (await started)?.engine
      await engine?.ask('evm_increaseTime', [Math.floor(ms / 1_000)])
      if (!paused) await engine?.ask('evm_mine')
    },
    stop: () => {
      stopped = true
      clearInterval(beat)
      void started?.then(({ engine }) => engine.stop()).catch(() => {})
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
