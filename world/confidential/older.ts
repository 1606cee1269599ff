import type { Address } from 'viem'

import { placeVerifier } from '#world/circuits/placeVerifier.ts'
import { contract } from '#world/contracts/compile.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'

const REGISTRIES = [
  [1, 'zelvar-confidential-update-v1'],
  [2, 'zelvar-confidential-update-v2'],
] as const

/** The two earlier versions of hidden balances on Monad, whose updates real Solidity verifiers check. */
export function setUp(ground: Ground) {
  ground.onEvm('monad', async (engine) => {
    for (const [version, circuit] of REGISTRIES) {
      const verifier = await placeVerifier(engine, circuit, addressFor(circuit))
      const address: Address = `0x7a656c7661722d636f6e6600000000000000000${version}`
      const args = [tokenAddress('monad', 'WMON'), verifier.address]
      const registry = await place(engine, address, contract(`confidential/RegistryV${version}`), args)
      for (const symbol of ['USDC', 'WMON']) await registry.write('create', [tokenAddress('monad', symbol)])
    }
  })
}
