import type { Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { addressFor, contractAt, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'

const CINDREVAL: Address = '0x7a656c7661722D72656c69637300000000000001'
/** Stands there for hidden balances too. */
const VERIFIER = addressFor('StarkVerifier')
const FIGURES = addressFor('Figures')
const PRINTS = addressFor('Prints')

/** The vault of hidden owners on Monad, which checks every proof, and a collection of either kind to put into it. */
export function setUp(ground: Ground) {
  ground.onEvm('monad', async (engine) => {
    await place(engine, VERIFIER, contract('StarkVerifier'))
    await place(engine, CINDREVAL, contract('relics/Cindreval'), [VERIFIER, FAUCET])
    await place(engine, FIGURES, contract('relics/Figures'))
    await place(engine, PRINTS, contract('relics/Prints'))
  })
  const at = async (address: Address, name: string) =>
    contractAt(await ground.evm('monad').engine(), address, contract(`relics/${name}`).abi)
  const figures = () => at(FIGURES, 'Figures')
  const prints = () => at(PRINTS, 'Prints')

  ground.gift({
    form: /^0x[\da-f]{40}$/i,
    title: 'a paper figure and three ink prints on Monad, for the relic vault',
    give: async (owner) => {
      await (await figures()).write('mint', [owner])
      await (await prints()).write('mint', [owner, 1n, 3n])
    },
  })
  return { vault: () => at(CINDREVAL, 'Cindreval'), figures, prints }
}
