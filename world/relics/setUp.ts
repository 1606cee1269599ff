import type { Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { addressFor, contractAt, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'
import { setUp as nfts } from '#world/nfts/setUp.ts'

const CINDREVAL: Address = '0x7a656c7661722D72656c69637300000000000001'
/** Stands there for hidden balances too. */
const VERIFIER = addressFor('StarkVerifier')
const FIGURES = addressFor('Figures')
const PRINTS = addressFor('Prints')

const PRINTS_MADE = [1n, 2n, 3n]
const MOST_LISTED = 40n

const listed = (address: Address, id: bigint, name: string, collection: string, type: string) => ({
  id: String(id),
  image_url: null,
  metadata: { name, image: `ipfs://${name.replaceAll(' ', '-')}` },
  token: { address_hash: address, name: collection, type },
  token_type: type,
})

/** The vault of hidden owners on Monad, which checks every proof, and a collection of either kind to put into it. */
export async function setUp(ground: Ground) {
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

  const { list } = await ground.use(nfts)
  list(async (network, owner) => {
    if (network !== 'monad') return []
    const [paper, ink] = await Promise.all([figures(), prints()])
    const isOwner = (address: unknown) => String(address).toLowerCase() === owner.toLowerCase()
    const found: object[] = []
    for (let id = 1n; id <= MOST_LISTED; id++) {
      // Nobody has made this one yet.
      const holder = await paper.read('ownerOf', [id]).catch(() => undefined)
      if (holder === undefined) break
      if (isOwner(holder)) found.push(listed(FIGURES, id, `Paper Figure ${id}`, 'Paper Figures', 'ERC-721'))
    }
    for (const id of PRINTS_MADE)
      if ((await ink.read<bigint>('balanceOf', [owner, id])) > 0n)
        found.push(listed(PRINTS, id, `Ink Print ${id}`, 'Ink Prints', 'ERC-1155'))
    return found
  })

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
