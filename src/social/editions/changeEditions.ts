// What a persona does with editions. Nothing here throws, and whatever is refused was not sent.

import { encodeFunctionData } from 'viem'

import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { EDITIONS_ABI as abi } from '#core/social/contracts/editionsAbi.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type { Persona } from '#social/personas/Persona.ts'
import type { SendOptions } from '#social/personas/sendAsPersona.ts'

import { editions } from './editionsContract.ts'
import type { EditionTerms } from './editionTerms.ts'
import { type Edition, editionOf, forgetEdition } from './readEditions.ts'
import { t } from './texts.ts'

/** Its terms never change afterwards. `root` is that of the inscription. */
export function openEdition(
  persona: Persona,
  id: Hex,
  root: Hex,
  { supply, price, closesAt, royaltyBps }: EditionTerms,
  options: SendOptions = {},
): Promise<EvmOutcome> {
  const args = [root, supply, price, BigInt(closesAt), royaltyBps] as const
  return change(id, () =>
    editions.send(persona, options, () => ({
      data: encodeFunctionData({ abi, functionName: 'open', args }),
    })),
  )
}

/** The copies go to whoever pays. `shown` is what the person agreed to. */
export function collectEdition(
  persona: Persona,
  id: Hex,
  count: number,
  shown: Edition,
  options: SendOptions = {},
): Promise<EvmOutcome> {
  return change(id, () =>
    editions.send(persona, options, async (to) => {
      if (!Number.isInteger(count) || count < 1) throw new UserError(t('howMany'))
      const now = await editionOf(id, true)
      if (!now) throw new UserError(t('noEdition'))
      if (now.price !== shown.price || now.author !== shown.author) throw new UserError(t('changed'))
      return {
        data: encodeFunctionData({ abi, functionName: 'mint', args: [id, count, to] }),
        value: now.price * BigInt(count),
      }
    }),
  )
}

/** Before it is sold out or its time is over. */
export function closeEdition(persona: Persona, id: Hex, options: SendOptions = {}): Promise<EvmOutcome> {
  return change(id, () =>
    editions.send(persona, options, () => ({
      data: encodeFunctionData({ abi, functionName: 'close', args: [id] }),
    })),
  )
}

/** All that the persona's editions have earned, to the persona. */
export function withdrawEarnings(persona: Persona, options: SendOptions = {}): Promise<EvmOutcome> {
  return editions.send(persona, options, () => ({
    data: encodeFunctionData({ abi, functionName: 'withdraw' }),
  }))
}

async function change(id: Hex, send: () => Promise<EvmOutcome>): Promise<EvmOutcome> {
  const outcome = await send()
  forgetEdition(id)
  return outcome
}
