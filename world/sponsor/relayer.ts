import {
  createWalletClient,
  custom,
  defineChain,
  keccak256,
  publicActions,
  stringToHex,
  type Hex,
} from 'viem'
import { privateKeyToAccount } from 'viem/accounts'

import type { EvmChain } from '#world/evm/chain.ts'
import { sendRaw } from '#world/evm/node.ts'

export const RELAYER = privateKeyToAccount(keccak256(stringToHex('the sponsor of the local world')))

export type Relayer = ReturnType<typeof createRelayer>

/** The sponsor's own account on Monad. It signs real transactions, one job at a time, and counts what it spends. */
export function createRelayer(monad: EvmChain) {
  const { chainId: id, name, symbol } = monad.network
  const client = createWalletClient({
    account: RELAYER,
    chain: defineChain({
      id,
      name,
      nativeCurrency: { name: symbol, symbol, decimals: 18 },
      fees: { baseFeeMultiplier: 2 },
      rpcUrls: { default: { http: [] } },
    }),
    transport: custom(
      {
        request: async ({ method, params }) => {
          const engine = await monad.engine()
          return method === 'eth_sendRawTransaction'
            ? sendRaw(engine, 'monad', params[0])
            : engine.ask(method, params)
        },
      },
      { retryCount: 0 },
    ),
    pollingInterval: 20,
  }).extend(publicActions)
  let queue: Promise<unknown> = Promise.resolve()
  let spentWei = 0n

  return {
    client,
    spentWei: () => spentWei,
    inTurn: <Result>(job: () => Promise<Result>): Promise<Result> => {
      // Blocks in quick succession can miss the engine's reset of the base fee, and wallets price by the last one.
      const result = queue.then(job).finally(() => monad.mine?.(1))
      queue = result.catch(() => {})
      return result
    },
    /** Rejects when the transaction reverts, or no block takes it in time. */
    mined: async (sending: Promise<Hex>): Promise<Hex> => {
      const hash = await sending
      const receipt = await client.waitForTransactionReceipt({
        hash,
        timeout: 30_000,
        checkReplacement: false,
      })
      spentWei += receipt.gasUsed * receipt.effectiveGasPrice
      if (receipt.status !== 'success') throw new Error('the transaction reverted')
      return hash
    },
  }
}
