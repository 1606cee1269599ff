import { namehash, parseUnits, type Address, type Hex } from 'viem'

import type { Clock } from '#world/clock.ts'
import { answerCalls, readCalls, Refusal } from '#world/jsonRpc.ts'
import type { Network } from '#world/networks.ts'
import { emptyChain } from './emptyChain.ts'
import { startEngine, type Engine } from './engine.ts'
import { ENS_RESOLVER } from './places.ts'
import { TOKENS } from './tokens.ts'

export interface EvmChain {
  network: Network
  /** Answers a wallet's request as a public node would. */
  answer: (body: string) => Promise<Response>
  /** The real EVM behind this network; starts it when it was still an empty chain. */
  engine: () => Promise<Engine>
  running: () => Promise<Engine> | undefined
  fund: (address: Address, amount: string, token?: string) => Promise<Hex>
  name: (name: string, owner: Address) => Promise<Hex>
  stop: () => void
}

/** Public nodes serve these families of methods and no others: a wallet that needs more would fail outside. */
const PUBLIC = /^(eth|net|web3|debug|trace)_/
const PRIVATE =
  /^eth_(accounts|sendTransaction|sendUnsignedTransaction|sign|signTransaction|signTypedData\w*|coinbase|mining|hashrate)$/

/** What the engine says, and how the nodes that serve the public say it: wallets decide by the text. */
const WORDING: readonly (readonly [RegExp, string])[] = [
  [/transaction already imported/i, 'already known'],
  [/^Insufficient funds for gas \* price \+ value/i, 'insufficient funds for gas * price + value'],
  [/max fee per gas less than block base fee/i, 'max fee per gas less than block base fee'],
  [/^intrinsic gas too low/i, 'intrinsic gas too low'],
]

export function evmChain(network: Network, clock: Clock, real: boolean): EvmChain {
  const empty = emptyChain(network, clock)
  let started: Promise<Engine> | undefined
  let stopped = false
  const engine = () => {
    if (stopped) throw new Error('this world has ended')
    return (started ??= startEngine(network, clock).then((ready) => {
      if (stopped) ready.stop()
      return ready
    }))
  }

  const answer = async (body: string): Promise<Response> => {
    if (!real && !started) return answerCalls(body, empty)
    let calls
    try {
      ;({ calls } = readCalls(body))
    } catch {
      return answerCalls(body, () => undefined)
    }
    const unserved = calls.find(({ method }) => !PUBLIC.test(method) || PRIVATE.test(method))
    if (unserved) {
      return answerCalls(body, ({ method }) => {
        throw new Refusal(-32601, `the method ${method} does not exist/is not available`)
      })
    }
    const text = await (await engine()).pass(body)
    return new Response(text.includes('"error"') ? reworded(text) : text, {
      headers: { 'content-type': 'application/json' },
    })
  }

  const fund = async (address: Address, amount: string, symbol = network.symbol): Promise<Hex> => {
    const { send, call } = await engine()
    if (symbol === network.symbol) return send(address, parseUnits(amount, 18))
    const token = (TOKENS[network.id] ?? []).find(
      (one) => one.symbol === symbol || one.address.toLowerCase() === symbol.toLowerCase(),
    )
    if (!token) throw new Error(`${network.name} has no ${symbol}`)
    return send(token.address, 0n, await call('Token', 'mint', [address, parseUnits(amount, token.decimals)]))
  }

  return {
    network,
    answer,
    engine,
    running: () => started,
    fund,
    name: async (name, owner) => {
      const { send, call } = await engine()
      return send(ENS_RESOLVER, 0n, await call('Names', 'setAddr', [namehash(name), owner]))
    },
    stop: () => {
      stopped = true
      void started?.then((ready) => ready.stop()).catch(() => {})
    },
  }
}

function reworded(text: string): string {
  const parsed = JSON.parse(text) as Reply | Reply[]
  for (const reply of Array.isArray(parsed) ? parsed : [parsed]) {
    const said = reply.error?.message
    const found = said === undefined ? undefined : WORDING.find(([engine]) => engine.test(said))
    if (reply.error && found) reply.error.message = found[1]
  }
  return JSON.stringify(parsed)
}

interface Reply {
  error?: { message: string }
}
