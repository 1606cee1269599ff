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
import { contracts, type Compiled } from '#world/contracts/compile.ts'
import { Refusal } from '#world/jsonRpc.ts'
import type { Network } from '#world/networks.ts'
import { ENS_RESOLVER, FAUCET, LAUNCHPAD, MULTICALL3, PASSKEY_BACKUP } from './places.ts'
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
  call: (contract: string, functionName: string, args: readonly unknown[]) => Promise<Hex>
  stop: () => void
}

/** A real EVM with the contracts that every wallet expects already in their places. */
export async function startEngine(network: Network, clock: Clock): Promise<Engine> {
  const [{ url, stop }, compiled] = await Promise.all([
    startAnvil(network.chainId, network.baseFee),
    contracts(),
  ])
  const named = (name: string): Compiled => {
    const found = compiled[name]
    if (!found) throw new Error(`there is no contract ${name}`)
    return found
  }
  const pass = async (body: string) =>
    (await fetch(url, { method: 'POST', headers: { 'content-type': 'application/json' }, body })).text()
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
  const ask = async <T>(method: string, params: readonly unknown[] = []) =>
    (await many([[method, params]]))[0] as T

  const engine: Engine = {
    ask,
    many,
    stop,
    read: async (contract, address, functionName, args = []) => {
      const { abi } = named(contract)
      const data = await ask<Hex>('eth_call', [
        { to: address, data: encodeFunctionData({ abi, functionName, args }) },
        'latest',
      ])
      return decodeFunctionResult({ abi, functionName, args, data }) as never
    },
    send: async (to, value, data = '0x') => {
      const hash = await ask<Hex>('eth_sendTransaction', [{ from: FAUCET, to, value: toHex(value), data }])
      for (let tries = 0; tries < 100; tries++) {
        const receipt = await ask<{ status: Hex } | null>('eth_getTransactionReceipt', [hash])
        if (receipt?.status === '0x1') return hash
        if (receipt) throw new Error(`${network.name}: the world's own transaction ${hash} was reverted`)
        await new Promise((resolve) => setTimeout(resolve, 20))
      }
      throw new Error(`${network.name} mines nothing: fund before you pause it`)
    },
    call: async (contract, functionName, args) =>
      encodeFunctionData({ abi: named(contract).abi, functionName, args }),
  }

  const places: { address: Address; data: Hex }[] = [
    { address: MULTICALL3, data: named('Multicall3').creation },
    ...(TOKENS[network.id] ?? []).map((token) => ({
      address: token.address,
      data: tokenCode(named(token.contract), token),
    })),
    ...(network.id === 'monad'
      ? [
          { address: LAUNCHPAD, data: named('Launchpad').creation },
          { address: PASSKEY_BACKUP, data: named('PasskeyBackup').creation },
        ]
      : []),
    ...(network.id === 'ethereum' ? [{ address: ENS_RESOLVER, data: named('Names').creation }] : []),
  ]
  // Creation code that is called instead of sent answers with the finished code.
  const codes = await many(places.map(({ data }) => ['eth_call', [{ data }, 'latest']]))
  await many([
    ...places.map(({ address }, index) => ['anvil_setCode', [address, codes[index]]] as const),
    ['anvil_setBalance', [FAUCET, toHex(10n ** 30n)]],
    ['anvil_impersonateAccount', [FAUCET]],
    ...(clock.ahead() > 0 ? [['evm_increaseTime', [Math.floor(clock.ahead() / 1_000)]] as const] : []),
    ['evm_mine', []],
  ])
  return engine
}

function tokenCode({ abi, creation }: Compiled, token: TokenPlace): Hex {
  const text = (value: string) => stringToHex(value, { size: 32 })
  // The dollar coin signs its approvals under version 2, the others under 1.
  const args = [
    text(token.name),
    text(token.symbol),
    text(token.symbol === 'USDC' ? '2' : '1'),
    token.decimals,
  ]
  return encodeDeployData({ abi, bytecode: creation, args })
}
