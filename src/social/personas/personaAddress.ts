import { getBalance } from 'viem/actions'

import { monadClient } from '#chains/mail/monadChain.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Persona } from './Persona.ts'

/** In checksum form, and always the same. Throws for an account without an EVM key. */
export function personaAddress({ keyring, accountId, persona }: Persona): Promise<Hex> {
  return keyring.socialAddress(accountId, persona)
}

/** In wei. */
export function personaBalance(address: Hex): Promise<bigint> {
  return getBalance(monadClient(), { address })
}
