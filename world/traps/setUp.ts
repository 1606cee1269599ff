import { contract } from '#world/contracts/compile.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'

const TRAP = addressFor('trap')
const LURE = addressFor('lure')
const THIEF = addressFor('thief')

/** The contracts of a hostile site, on Monad and Base: `contracts/Trap.sol` goes for USDC, `contracts/Lure.sol` for an NFT. */
export function setUp({ onEvm }: Ground) {
  for (const network of ['monad', 'base']) {
    const usdc = tokenAddress(network, 'USDC')
    onEvm(network, (engine) => place(engine, TRAP, contract('Trap'), [THIEF, usdc]))
    onEvm(network, (engine) => place(engine, LURE, contract('Lure'), [THIEF]))
  }
  return { lure: LURE, thief: THIEF }
}
