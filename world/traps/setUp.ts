import { contract } from '#world/contracts/compile.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'

const TRAP = addressFor('trap')
const THIEF = addressFor('thief')

/** The contract of a hostile site (`contracts/Trap.sol`), on Monad and Base. It goes for USDC. */
export function setUp({ onEvm }: Ground) {
  for (const network of ['monad', 'base']) {
    const usdc = tokenAddress(network, 'USDC')
    onEvm(network, (engine) => place(engine, TRAP, contract('Trap'), [THIEF, usdc]))
  }
  return { trap: TRAP, thief: THIEF }
}
