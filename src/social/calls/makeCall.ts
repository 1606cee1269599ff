/*
 * Turns a typed token address and a note into an inscribed post on Monad. The address is parsed
 * first, then checked for code on chain, and only then is the encoded text inscribed under a
 * topic. Whatever fails on the way comes back as an unsent outcome, so callers look at the outcome
 * and need no catch.
 */
import { getAddress } from 'viem'

import { hasCode } from '#chains/evm/hasCode.ts'
import { monadClient } from '#chains/mail/monadChain.ts'
import { KIND_CALL } from '#core/social/records/kinds.ts'
import { encodeCallPost } from '#core/social/records/payloads.ts'
import { CALLS_TOPIC, brethelFeedTopic } from '#core/social/records/topics.ts'
import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import type { InscribeOptions, InscribeOutcome } from '#social/inscription/inscribePost.ts'
import { inscribeText } from '#social/inscription/inscribeText.ts'
import type { Persona } from '#social/personas/Persona.ts'

import { forgetCalls } from './callsFile.ts'
import { callT as t } from './texts.ts'

export interface CallDraft {
  /** As it was typed. */
  readonly token: string
  readonly note: string
  /** In a Brethel's feed instead of the open list. */
  readonly brethelId?: Hex | undefined
}

/** Writes a pick of a token on chain, for good. Never throws. */
export async function makeCall(
  persona: Persona,
  { token: typed, note, brethelId }: CallDraft,
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  try {
    // `getAddress` throws on text that is no address; otherwise it gives the checksum form, so the
    // same address is encoded alike in whatever case it was typed.
    const token = attempt(() => getAddress(typed.trim()))
    if (!token) throw new UserError(t('calls.notAddress'))
    if (!(await hasCode(monadClient(), token))) throw new UserError(t('calls.noToken'))
    const ref = brethelId ? brethelFeedTopic(brethelId) : CALLS_TOPIC
    const outcome = await inscribeText(persona, KIND_CALL, ref, encodeCallPost({ token, note }), options)
    // Runs for every outcome that `inscribeText` returns, but not when a step above throws.
    forgetCalls()
    return outcome
  } catch (error) {
    return unsent(error)
  }
}
