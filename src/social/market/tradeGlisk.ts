// What a persona does on the market. Nothing here throws, and whatever is refused was not sent. The price that a person
// saw bounds every trade: the curve's part exactly, the pool's part by 2 %, cut in the person's favour.

import { encodeFunctionData, getAddress, zeroHash } from 'viem'

import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { GLISK_ABI as abi } from '#core/social/contracts/gliskAbi.ts'
import { GLISK_IGNITE_VALUE, GLISK_MAX_VALUE } from '#core/social/limits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type { Persona } from '#social/personas/Persona.ts'
import type { SendOptions } from '#social/personas/sendAsPersona.ts'

import { market } from './marketContract.ts'
import { type GliskQuote, forgetGlisk, quoteGliskBuy, quoteGliskSell } from './readGlisks.ts'
import { t } from './texts.ts'

const TOLERANCE_BPS = 200n

const toleranceOf = (mon: bigint) => (mon * TOLERANCE_BPS) / 10_000n

export interface GliskTerms {
  readonly cap: number
  /** A place in `GLISK_PRESETS`. */
  readonly preset: number
  /** The Brethel in whose feed the post stands. */
  readonly brethelId?: Hex | undefined
}

/** Puts a post on the market for good. `root` is that of its inscription. */
export function igniteGlisk(
  persona: Persona,
  id: Hex,
  root: Hex,
  { cap, preset, brethelId = zeroHash }: GliskTerms,
  options: SendOptions = {},
): Promise<EvmOutcome> {
  return change(id, () =>
    market.send(persona, options, () => ({
      data: encodeFunctionData({ abi, functionName: 'ignite', args: [root, cap, preset, brethelId, 0] }),
      value: GLISK_IGNITE_VALUE,
    })),
  )
}

export function buyGlisk(
  persona: Persona,
  id: Hex,
  amount: number,
  shown: GliskQuote,
  options: SendOptions = {},
): Promise<EvmOutcome> {
  return change(id, () =>
    market.send(persona, options, async () => {
      assertAmount(amount)
      const fresh = await quoteGliskBuy(id, amount)
      if (fresh.zelvar !== shown.zelvar || fresh.mon > shown.mon + toleranceOf(shown.mon))
        throw new UserError(t('moved'), { code: 'price-moved' })
      const pay = fresh.mon < shown.mon ? fresh.mon : shown.mon
      const value = pay + toleranceOf(pay)
      if (value > GLISK_MAX_VALUE) throw new UserError(t('tooMuchMon'))
      return {
        data: encodeFunctionData({ abi, functionName: 'buy', args: [id, amount, shown.zelvar] }),
        value,
      }
    }),
  )
}

/** For MON, through the pool. */
export function sellGlisk(
  persona: Persona,
  id: Hex,
  amount: number,
  shown: GliskQuote,
  options: SendOptions = {},
): Promise<EvmOutcome> {
  return change(id, () =>
    market.send(persona, options, async () => {
      assertAmount(amount)
      const fresh = await quoteGliskSell(id, amount)
      const moved = () => new UserError(t('moved'), { code: 'price-moved' })
      if (fresh.zelvar !== shown.zelvar) throw moved()
      if (shown.mon === 0n || fresh.mon === 0n) throw new UserError(t('noPool'))
      const least = shown.mon - toleranceOf(shown.mon)
      if (fresh.mon < least) throw moved()
      const args = [id, amount, shown.zelvar, least || 1n] as const
      return { data: encodeFunctionData({ abi, functionName: 'sell', args }) }
    }),
  )
}

/** Without the pool. The key ring signs it only for the wallet's own address. */
export function sellGliskForZelvar(
  persona: Persona,
  id: Hex,
  amount: number,
  to: Hex,
  shown: GliskQuote,
  options: SendOptions = {},
): Promise<EvmOutcome> {
  return change(id, () =>
    market.send(persona, options, () => {
      assertAmount(amount)
      if (shown.zelvar <= 0n) throw new UserError(t('moved'), { code: 'price-moved' })
      const args = [id, amount, shown.zelvar, getAddress(to)] as const
      return { data: encodeFunctionData({ abi, functionName: 'sellForZelvar', args }) }
    }),
  )
}

/** All that the market owes the persona. The key ring signs it only for the wallet's own address. */
export function claimGlisk(persona: Persona, to: Hex, options: SendOptions = {}): Promise<EvmOutcome> {
  return market.send(persona, options, () => ({
    data: encodeFunctionData({ abi, functionName: 'claim', args: [getAddress(to)] }),
  }))
}

function assertAmount(amount: number): void {
  if (!Number.isInteger(amount) || amount < 1) throw new UserError(t('howMany'))
}

async function change(id: Hex, send: () => Promise<EvmOutcome>): Promise<EvmOutcome> {
  const outcome = await send()
  forgetGlisk(id)
  return outcome
}
