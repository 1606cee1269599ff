import { Agent, request } from 'node:http'

import {
  decodeFunctionResult,
  encodeDeployData,
  encodeFunctionData,
  stringToHex,
  toHex,
  type Address,
  type Hex,
} from 'viem'

import { startAnvil } from '#world/anvil.ts'
import type { Clock } from '#world/clock.ts'
import { contract } from '#world/contracts/compile.ts'
import { Refusal } from '#world/jsonRpc.ts'
import type { Network } from '#world/networks.ts'
import { FAUCET, MULTICALL3 } from './places.ts'
import { TOKENS, type TokenPlace } from './tokens.ts'

export interface Engine {
  ask: <T = unknown>(method: string, params?: readonly unknown[]) => Promise<T>
  many: (calls: readonly (readonly [string, readonly unknown[]])[]) => Promise<unknown[]>
  read: <T = unknown>(
    contract: string,
    address: Address,
    functionName: string,
    args?: readonly unknown[],
  ) => Promise<T>
  /** Sends a transaction of the faucet and waits until it is in a block. */
  send: (to: Address, value: bigint, data?: Hex) => Promise<Hex>
  /** The same for a call of one of `world/contracts`. Rejects when it reverts. */
  write: (contract: string, address: Address, functionName: string, args?: readonly unknown[]) => Promise<Hex>
  stop: () => void
}

/**
 * Each of these gets the network's base fee anew. Nearly empty blocks would otherwise lower it by an eighth each, and
 * resetting it now and then would refuse whatever was priced just before.
 */
const MAKES_BLOCK = /^(eth_send(Raw)?Transaction(Sync)?|evm_mine)$/

/** A call that is mined a second after its estimate may have more to do: a pool adds up its price, a market its interest. */
const SPARE_GAS = 300_000n

/** A connection that rests this long is closed by us, before the node might do it in the middle of a question. */
const IDLE_MS = 4_000

/** A real EVM with Multicall3 and the network's tokens in their places. */
export async function startEngine(network: Network, clock: Clock): Promise<Engine> {
  const { url, hasEnded, stop } = await startAnvil(network.chainId, network.baseFee)
  const agent = new Agent({ keepAlive: true, timeout: IDLE_MS })
  let stopped = false
  // What is under way when the world ends gets no answer. Whoever asked may have gone, and a failure would be the test's.
  const pass = async (body: string) => {
    try {
      // Its port may be another world's by then, which would take the question for a fault of its own test.
      if (stopped || hasEnded()) throw new Error(`${network.name}: its engine has ended`)
      return await post(url, agent, body)
    } catch (error) {
      if (stopped) return new Promise<never>(() => {})
      throw error
    }
  }
  const many: Engine['many'] = async (calls) => {
    const body = calls.map(([method, params], id) => ({ jsonrpc: '2.0', id, method, params }))
    const replies = JSON.parse(await pass(JSON.stringify(body))) as {
      result?: unknown
      error?: { code: number; message: string; data?: unknown }
    }[]
    return replies.map(({ result, error }) => {
      if (error) throw new Refusal(error.code, error.message, error.data)
      return result
    })
  }
  /** Enough in any block. The node would offer what the last one asked, and one that asks more would leave it waiting. */
  const fees = { maxFeePerGas: toHex(network.baseFee * 4n), maxPriorityFeePerGas: '0x0' }
  const ask = async <T>(method: string, params: readonly unknown[] = []) => {
    if (MAKES_BLOCK.test(method)) await many([['anvil_setNextBlockBaseFeePerGas', [toHex(network.baseFee)]]])
    const [call, ...others] = params
    const asked = method.startsWith('eth_sendTransaction')
      ? [{ ...fees, ...(call as object) }, ...others]
      : params
    return (await many([[method, asked]]))[0] as T
  }

  const sendNow: Engine['send'] = async (to, value, data = '0x') => {
    const call = { from: FAUCET, to, value: toHex(value), data }
    const [needed, isMining] = await many([
      ['eth_estimateGas', [call]],
      ['anvil_getAutomine', []],
    ])
    if (!isMining) throw new Error(`${network.name} mines nothing: fund before you pause it`)
    const gas = toHex(BigInt(needed as Hex) + SPARE_GAS)
    const { status, transactionHash } = await ask<{ status: Hex; transactionHash: Hex }>(
      'eth_sendTransactionSync',
      [{ ...call, gas }],
    )
    if (status === '0x1') return transactionHash
    throw new Error(`${network.name}: the world's own transaction ${transactionHash} was reverted`)
  }
  // One at a time: two at once would take the same nonce.
  let sending: Promise<unknown> = Promise.resolve()

  const engine: Engine = {
    ask,
    many,
    stop: () => {
      stopped = true
      agent.destroy()
      stop()
    },
    read: async (name, address, functionName, args = []) => {
      const { abi } = contract(name)
      const data = await ask<Hex>('eth_call', [
        { to: address, data: encodeFunctionData({ abi, functionName, args }) },
        'latest',
      ])
      return decodeFunctionResult({ abi, functionName, args, data }) as never
    },
    send: (...payment) => {
      const sent = sending.then(() => sendNow(...payment))
      sending = sent.catch(() => {})
      return sent
    },
    write: (name, address, functionName, args = []) =>
      engine.send(address, 0n, encodeFunctionData({ abi: contract(name).abi, functionName, args })),
  }

  await many([
    ['anvil_setLoggingEnabled', [false]],
    ['anvil_setBalance', [FAUCET, toHex(10n ** 30n)]],
    ['anvil_impersonateAccount', [FAUCET]],
    ...(clock.ahead() > 0 ? [['evm_increaseTime', [Math.floor(clock.ahead() / 1_000)]] as const] : []),
  ])
  await placeStateless(engine, [
    { address: MULTICALL3, creation: contract('Multicall3').bytecode },
    ...(TOKENS[network.id] ?? []).map((token) => ({ address: token.address, creation: tokenCode(token) })),
  ])
  await ask('evm_mine')
  return engine
}

/** A test asks thousands of times, and `fetch` would take longer to ask than anvil to answer. */
function post(url: string, agent: Agent, body: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const headers = { 'content-type': 'application/json', 'content-length': Buffer.byteLength(body) }
    request(url, { agent, method: 'POST', headers }, (response) => {
      let text = ''
      response.setEncoding('utf8')
      response.on('data', (part: string) => (text += part))
      response.on('end', () => resolve(text))
      response.on('error', reject)
    })
      .on('error', reject)
      .end(body)
  })
}

/** The quick way for constructors that store nothing: creation code that is called answers with the runtime code. */
async function placeStateless(
  { many }: Engine,
  places: readonly { address: Address; creation: Hex }[],
): Promise<void> {
  const codes = await many(places.map(({ creation }) => ['eth_call', [{ data: creation }, 'latest']]))
  await many(places.map(({ address }, index) => ['anvil_setCode', [address, codes[index]]]))
}

function tokenCode(token: TokenPlace): Hex {
  return encodeDeployData({ ...contract(token.contract), args: tokenArguments(token) })
}

/** What the constructor of `Token` takes. */
export function tokenArguments({
  name,
  symbol,
  decimals,
}: Pick<TokenPlace, 'name' | 'symbol' | 'decimals'>): readonly unknown[] {
  const text = (value: string) => stringToHex(value, { size: 32 })
  // USDC signs its permits under version 2, the others under 1.
  return [text(name), text(symbol), text(symbol === 'USDC' ? '2' : '1'), decimals]
}
