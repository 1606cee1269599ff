/*
 * Reads and writes the profile that a persona files under its own topic. Reading goes through a
 * cache that runs three lookups at a time and ends in `findOwnRecord`, so only the author's own
 * records count. Writing clears that author's entry, and the next load asks the chain.
 */
import { type Profile, decodeProfilePost, encodeProfilePost } from '#core/social/records/payloads.ts'
import { KIND_PROFILE } from '#core/social/records/kinds.ts'
import { profileTopic } from '#core/social/records/topics.ts'
import { atMost } from '#lib/atMost.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { outsideWords } from '#lib/format/speaksAsUs.ts'
import { unsent } from '#lib/outcome.ts'
import { remembered } from '#lib/remembered.ts'
import { refuseOurName } from '#security/outgoing/heldBack.ts'
import type { InscribeOptions, InscribeOutcome } from '#social/inscription/inscribePost.ts'
import { inscribeText } from '#social/inscription/inscribeText.ts'
import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'
import { recordText } from '#social/inscription/resolvePost.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'

import { findOwnRecord } from './findOwnRecord.ts'

/** A feed draws many names at once. */
const inTurn = atMost(3)
const profiles = remembered((address) => inTurn(() => readProfile(address as Hex)), 5 * 60_000)

/** What a persona says of itself, kept for five minutes. `force` asks again. */
export function loadProfile(address: Hex, force = false): Promise<Profile | undefined> {
  // Lower case gives each address one entry, however it is written; `setProfile` forgets by the
  // same key.
  return profiles.read(address.toLowerCase(), force)
}

/** Lights the persona, or replaces its profile. Never throws. */
export async function setProfile(
  persona: Persona,
  profile: Profile,
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  try {
    // Comes first, so that a refused name is turned into an `unsent` outcome before anything is
    // written.
    refuseOurName(profile.name)
    const address = await personaAddress(persona)
    const text = encodeProfilePost(profile)
    const outcome = await inscribeText(persona, KIND_PROFILE, profileTopic(address), text, options)
    // Done after the write: if it were cleared before, a load in between could keep the old
    // profile again.
    profiles.forget(address.toLowerCase())
    return outcome
  } catch (error) {
    return unsent(error)
  }
}

async function readProfile(address: Hex): Promise<Profile | undefined> {
  if (!(await inscriptionsLive())) return undefined
  const record = await findOwnRecord(address, profileTopic(address), KIND_PROFILE)
  const profile = record && decodeProfilePost(await recordText(record))
  // Without a name there is only the address.
  return profile && outsideWords(profile.name) ? profile : undefined
}
