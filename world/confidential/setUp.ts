import type { Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { addressFor, contractAt, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'

const REGISTRY: Address = '0x7a656c7661722d636f6e66000000000000000003'
const WMON = tokenAddress('monad', 'WMON')

/** The newest version of hidden balances on Monad: its registry, and the wrappers of USDC and MON. Proofs are checked. */
export function setUp(ground: Ground) {
  ground.onEvm('monad', async (engine) => {
    const verifier = addressFor('StarkVerifier')
    await place(engine, verifier, contract('StarkVerifier'))
    const registry = await place(engine, REGISTRY, contract('confidential/RegistryV3'), [WMON, verifier])
    for (const symbol of ['USDC', 'WMON']) await registry.write('create', [tokenAddress('monad', symbol)])
  })

  const registryOf = (engine: Engine) => contractAt(engine, REGISTRY, contract('confidential/RegistryV3').abi)
  const wrapper = async (symbol = 'USDC') => {
    const engine = await ground.evm('monad').engine()
    const address = await registryOf(engine).read<Address>('wrappers', [tokenAddress('monad', symbol)])
    return contractAt(engine, address, contract('confidential/WrapperV3').abi)
  }
  /** A public deposit by a stranger, in base units. */
  const deposit = async (to: string, amount: bigint) => {
    const engine = await ground.evm('monad').engine()
    const { address, write } = await wrapper()
    const usdc = tokenAddress('monad', 'USDC')
    await engine.write('Token', usdc, 'mint', [FAUCET, amount])
    await engine.write('Token', usdc, 'approve', [address, amount])
    return write('deposit', [to, amount])
  }
  ground.gift({
    form: /^0x[\da-f]{40}$/i,
    title: '25 USDC for the private balance, once that is on',
    give: async (address) => {
      const [tag] = await registryOf(await ground.evm('monad').engine()).read<readonly bigint[]>('keyOf', [
        address,
      ])
      if (tag) await deposit(address, 25_000_000n)
    },
  })
  return { wrapper, deposit }
}
