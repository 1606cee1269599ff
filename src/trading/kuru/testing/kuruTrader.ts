/*
 * Sets up a funded account for tests, with a trader that signs by its private key, and unwraps
 * what an operation answers.
 */
import type { TransactionSerializable } from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'

import { type Failure, isFailure } from '#lib/outcome.ts'
import type { KuruTrader } from '#trading/kuru/kuruJob.ts'
import type { World } from '#world/world.ts'

/** Somebody new with 10,000 MON and 1,000 USDC, who counts what they sign. */
export async function kuruTrader(world: World) {
  // A new key on each call keeps one test's balances and nonces apart from another's.
  const { address: owner, signTransaction } = privateKeyToAccount(generatePrivateKey())
  await world.fund('monad', owner, '10000')
  await world.fund('monad', owner, '1000', 'USDC')
  const signed: unknown[] = []
  const trader: KuruTrader = {
    account: { id: `imp:${owner}`, kind: 'imported-evm', evmAddress: owner },
    keyring: {
      signEvmTransaction: (_, transaction) => {
        // Recorded before signing, so an attempt counts even if signing throws.
        signed.push(transaction)
        return signTransaction(transaction as TransactionSerializable)
      },
    },
  }
  return { trader, owner, signed }
}

/**
 * Throws for partial and unsure endings too, so a test stops with the underlying error.
 */
export async function done<Result>(work: Promise<Result | Failure<Result>>): Promise<Result> {
  const result = await work
  if (isFailure(result)) throw result.error
  return result
}
