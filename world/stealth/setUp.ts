import { ERC5564_BYTECODE, ERC6538_BYTECODE } from '@scopelift/stealth-address-sdk/dist/config/bytecode.js'
import type { Address } from 'viem'

import { place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'
import { setUp as mail } from '#world/mail/setUp.ts'

// Where both standards put them on every network.
export const STEALTH_ANNOUNCER: Address = '0x55649E01B5Df198D18D95b5cc5051630cfD45564'
export const STEALTH_REGISTRY: Address = '0x6538E6bf4B0eBd30A8Ea093027Ac2422ce5d6538'

/** Private payments on Monad: the published announcer (ERC-5564) and register (ERC-6538), beside the mail contract. */
export async function setUp(ground: Ground): Promise<void> {
  await ground.use(mail)
  ground.onEvm('monad', async (engine) => {
    await place(engine, STEALTH_ANNOUNCER, { abi: [], bytecode: ERC5564_BYTECODE })
    await place(engine, STEALTH_REGISTRY, { abi: [], bytecode: ERC6538_BYTECODE })
  })
}
