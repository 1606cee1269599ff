import { WALLET_PERSONA } from '#core/social/limits.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { SocialMethods } from '#keyring/protocol/social.ts'

/** Who writes on chain: one of an account's personas, or `WALLET_PERSONA` for its own key. */
export interface Persona {
  readonly keyring: Pick<KeyringCalls, keyof SocialMethods>
  readonly accountId: string
  readonly persona: number
}

export const isWalletPersona = (persona: number): boolean => persona === WALLET_PERSONA
