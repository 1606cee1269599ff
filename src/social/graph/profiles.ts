import type { Profile } from '#core/social/records/payloads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { InscribeOptions, InscribeOutcome } from '#social/inscription/inscribePost.ts'
import type { Persona } from '#social/personas/Persona.ts'

/** What a persona says of itself, kept for five minutes. `force` asks again. */
export async function loadProfile(address: Hex, force = false): Promise<Profile | undefined> {
  throw new Error(`Not built yet: ${address} ${force}`)
}

/** Lights the persona, or replaces its profile. */
export async function setProfile(
  persona: Persona,
  profile: Profile,
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  throw new Error(`Not built yet: ${persona.persona} ${profile.name} ${typeof options.intent}`)
}
