import type { EvmOutcome } from '#chains/evm/followCall.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { InscribeOptions, InscribeOutcome } from '#social/inscription/inscribePost.ts'
import type { Persona } from '#social/personas/Persona.ts'
import type { SendOptions } from '#social/personas/sendAsPersona.ts'

import type { Brethel } from './brethels.ts'

export interface Membership {
  readonly founder: boolean
  readonly joined: boolean
  readonly invited: boolean
  readonly member: boolean
}

export async function brethelMembership(brethel: Brethel, address: Hex): Promise<Membership> {
  throw new Error(`Not built yet: ${brethel.id} ${address}`)
}

/** The founder, then those who joined first. */
export async function brethelMembers(brethel: Brethel, max = 80): Promise<Hex[]> {
  throw new Error(`Not built yet: ${brethel.id} ${max}`)
}

// `undefined` when there was nothing to do.

export async function joinBrethel(
  persona: Persona,
  id: Hex,
  options: InscribeOptions = {},
): Promise<InscribeOutcome | undefined> {
  throw new Error(`Not built yet: ${persona.persona} ${id} ${typeof options.intent}`)
}

export async function leaveBrethel(
  persona: Persona,
  id: Hex,
  options: SendOptions = {},
): Promise<EvmOutcome | undefined> {
  throw new Error(`Not built yet: ${persona.persona} ${id} ${typeof options.intent}`)
}

/** Only the founder's own invites count. */
export async function inviteToBrethel(
  persona: Persona,
  brethel: Brethel,
  address: Hex,
  options: InscribeOptions = {},
): Promise<InscribeOutcome | undefined> {
  throw new Error(`Not built yet: ${persona.persona} ${brethel.id} ${address} ${typeof options.intent}`)
}

export async function revokeBrethelInvite(
  persona: Persona,
  brethel: Brethel,
  address: Hex,
  options: SendOptions = {},
): Promise<EvmOutcome | undefined> {
  throw new Error(`Not built yet: ${persona.persona} ${brethel.id} ${address} ${typeof options.intent}`)
}
