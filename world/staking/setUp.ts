/*
 * Places a vault contract at each staking token's address and returns a way to reach one by its
 * symbol.
 */
import { parseEther, toHex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { contractAt, place } from '#world/evm/place.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'

const VAULTS = { shMON: 'yields/ShMon', aprMON: 'yields/AprMon', gMON: 'yields/GMon' }
type VaultSymbol = keyof typeof VAULTS

/** Monad's three staking vaults with their exit queues, in place of the plain tokens that other worlds have there. */
export function setUp(ground: Ground) {
  ground.onEvm('monad', async (engine) => {
    for (const [symbol, name] of Object.entries(VAULTS)) {
      const address = tokenAddress('monad', symbol)
      // Only gMON's contract takes an argument, the address of WMON.
      await place(engine, address, contract(name), symbol === 'gMON' ? [tokenAddress('monad', 'WMON')] : [])
      // Sets the native balance directly, without a deposit, so the vault holds MON that no shares
      // were issued for.
      await engine.ask('anvil_setBalance', [address, toHex(parseEther('10000000'))])
    }
  })
  return {
    vault: async (symbol: VaultSymbol) =>
      contractAt(
        await ground.evm('monad').engine(),
        tokenAddress('monad', symbol),
        contract(VAULTS[symbol]).abi,
      ),
  }
}
