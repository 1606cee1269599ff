/*
 * Puts the contracts of post-quantum accounts on two EVM networks and the vault program on Solana,
 * at addresses fixed beforehand. The entry point is set up first, because the implementation is
 * given its address.
 */
import { entryPoint07Address } from 'viem/account-abstraction'

import { contract } from '#world/contracts/compile.ts'
import { setUp as entryPoint } from '#world/evm/entryPoint.ts'
import { place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'

import { BALANCE_FLOOR, PQ_FACTORY, PQ_IMPLEMENTATION, PQ_VAULT, PQ_VERIFIER } from './places.ts'
import { vaultProgram } from './vaultProgram.ts'

/** The contracts of post-quantum accounts on Monad and Ethereum, and the vault program on Solana. All verify for real. */
export async function setUp(ground: Ground): Promise<void> {
  await ground.use(entryPoint)
  for (const network of ['monad', 'ethereum'])
    ground.onEvm(network, async (engine) => {
      await place(engine, PQ_VERIFIER, contract('pq/C10Verifier'))
      await place(engine, PQ_IMPLEMENTATION, contract('pq/PqAccount'), [
        entryPoint07Address,
        PQ_FACTORY,
        PQ_VERIFIER,
      ])
      // Factory and implementation are each given the other's address, which works only because
      // both addresses are known before either is placed.
      await place(engine, PQ_FACTORY, contract('pq/PqAccountFactory'), [PQ_IMPLEMENTATION])
      await place(engine, BALANCE_FLOOR, contract('pq/BalanceFloor'))
    })
  ground.onSolana(({ addModel, ledger: { svm } }) => {
    const rent = (bytes: number) => svm.minimumBalanceForRentExemption(BigInt(bytes))
    addModel(PQ_VAULT, vaultProgram(ground.clock, rent))
  })
}
