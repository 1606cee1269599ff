import type { TransactionSerializable } from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'

import type { World } from '#world/world.ts'
import { type ChainDescriptor, chainById } from '#core/chains/chains.ts'

import type { AccountPayer } from '#chains/evm/evmSigner.ts'

/** Someone new with money on one network of the local world, and the endpoints that reach it there. */
export async function testWallet(
  { world, origin }: { world: World; origin: string },
  { network = 'base', coins = '10', endpoints = 1 } = {},
) {
  const key = privateKeyToAccount(generatePrivateKey())
  const known = chainById(network)
  if (!known) throw new Error(`no network ${network}`)
  const chain: ChainDescriptor = {
    ...known,
    rpcs: Array.from({ length: endpoints }, (_, at) => `${origin}/x/${network}-${at + 1}`),
  }
  if (Number(coins) > 0) await world.fund(network, key.address, coins)
  const account: AccountPayer['account'] = {
    id: `imp:${key.address}`,
    evmAddress: key.address,
    kind: 'imported-evm',
  }
  const keyring: AccountPayer['keyring'] = {
    signEvmTransaction: (_, transaction) => key.signTransaction(transaction as TransactionSerializable),
  }
  return { chain, account, keyring, address: key.address }
}

export const someone = () => privateKeyToAccount(generatePrivateKey()).address
