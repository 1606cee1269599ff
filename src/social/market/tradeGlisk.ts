// Nothing here throws, and whatever is refused was not sent. The price that a person saw bounds every trade: the
// curve's part exactly, the pool's part by 2 %.

import { encodeFunctionData, getAddress, zeroHash } from 'viem'

import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { GLISK_ABI as abi } from '#core/social/contracts/gliskAbi.ts'
import { GLISK_IGNITE_VALUE, GLISK_MAX_VALUE } from '#core/social/limits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type { Persona } from '#social/personas/Persona.ts'
import type { SendOptions } from '#social/personas/sendAsPersona.ts'
import type { SaleCall } from '#social/sales/saleContract.ts'

import { market } from './marketContract.ts'
import { type GliskQuote, forgetGlisk, quoteGliskBuy, quoteGliskSell } from './readGlisks.ts'
import { t } from './texts.ts'

const GLISK_TOLERANCE_BPS = 200n

const toleranceOf = (mon: bigint) => (mon * GLISK_TOLERANCE_BPS) / 10_000n

/** What a purchase for `mon` carries: the pool may take a little more. */
export const carriedFor = (mon: bigint): bigint => mon + toleranceOf(mon)

/** What a sale for `mon` brings at least. */
export const leastFor = (mon: bigint): bigint => mon - toleranceOf(mon)

/** Why nothing can be bought for that much at once, in a sentence. */
export const tooMuchAtOnce = (mon: bigint): string | undefined =>
  carriedFor(mon) > GLISK_MAX_VALUE ? t('tooMuchMon') : undefined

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
  return change(persona, id, options, () => ({
    data: encodeFunctionData({ abi, functionName: 'ignite', args: [root, cap, preset, brethelId, 0] }),
    value: GLISK_IGNITE_VALUE,
  }))
}

export const buyGlisk = trade(async (id, amount, shown) => {
  const fresh = await quoteGliskBuy(id, amount)
  if (fresh.zelvar !== shown.zelvar || fresh.mon > carriedFor(shown.mon)) throw moved()
  const pay = fresh.mon < shown.mon ? fresh.mon : shown.mon
  const tooMuch = tooMuchAtOnce(pay)
  if (tooMuch) throw new UserError(tooMuch)
  return {
    data: encodeFunctionData({ abi, functionName: 'buy', args: [id, amount, shown.zelvar] }),
    value: carriedFor(pay),
  }
})

/** For MON, through the pool. */
export const sellGlisk = trade(async (id, amount, shown) => {
  const fresh = await quoteGliskSell(id, amount)
  if (fresh.zelvar !== shown.zelvar) throw moved()
  if (shown.mon === 0n || fresh.mon === 0n) throw new UserError(t('noPool'))
  const least = leastFor(shown.mon)
  if (fresh.mon < least) throw moved()
  const args = [id, amount, shown.zelvar, least || 1n] as const
  return { data: encodeFunctionData({ abi, functionName: 'sell', args }) }
})

/** Without the pool. The key ring signs it only for the wallet's own address. */
export const sellGliskForZelvar = (to: Hex) =>
  trade((id, amount, shown) => {
    if (shown.zelvar <= 0n) throw moved()
    const args = [id, amount, shown.zelvar, getAddress(to)] as const
    return { data: encodeFunctionData({ abi, functionName: 'sellForZelvar', args }) }
  })

/** All that the market owes the persona. The key ring signs it only for the wallet's own address. */
export function claimGlisk(persona: Persona, to: Hex, options: SendOptions = {}): Promise<EvmOutcome> {
  return market.send(persona, options, () => ({
    data: encodeFunctionData({ abi, functionName: 'claim', args: [getAddress(to)] }),
  }))
}

type Call = SaleCall | Promise<SaleCall>

/** Some copies, for what the person saw. */
function trade(callOf: (id: Hex, amount: number, shown: GliskQuote) => Call) {
  return (
    persona: Persona,
    id: Hex,
    amount: number,
    shown: GliskQuote,
    options: SendOptions = {},
  ): Promise<EvmOutcome> =>
    change(persona, id, options, () => {
      if (!Number.isInteger(amount) || amount < 1) throw new UserError(t('howMany'))
      return callOf(id, amount, shown)
    })
}

const moved = () => new UserError(t('moved'), { code: 'price-moved' })

async function change(
  persona: Persona,
  id: Hex,
  options: SendOptions,
  callOf: () => Call,
): Promise<EvmOutcome> {
  const outcome = await market.send(persona, options, callOf)
  forgetGlisk(id)
  return outcome
}
