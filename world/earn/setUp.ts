import { stringToHex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'

import { earnService } from './service.ts'
import { VAULTS } from './vaults.ts'

/** The Earn service behind the backend's relay, over USDC vaults on Monad and Base. */
export function setUp(ground: Ground): void {
  for (const { name, network, vaultAddress, apy } of VAULTS) {
    const args = [stringToHex(name, { size: 32 }), tokenAddress(network, 'USDC'), Math.round(apy * 100)]
    ground.onEvm(network, (engine) => place(engine, vaultAddress, contract('yields/EarnVault'), args))
  }
  ground.backend('earn', earnService(ground))
}
