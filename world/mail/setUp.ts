import type { Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'

export const MAIL_CONTRACT: Address = '0x7a656c7661722d6d61696c000000000000000001'

/** The mail contract on Monad. Pairing, stealth payments and the password vault post into its buckets too. */
export function setUp({ onEvm }: Ground): void {
  onEvm('monad', (engine) => place(engine, MAIL_CONTRACT, contract('ZelvarMail')))
}
