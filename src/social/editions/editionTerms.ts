// What an author offers, and what an edition is right now. Amounts are in wei, times in unix seconds.

import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'

import type { Edition } from './readEditions.ts'
import { t } from './texts.ts'

export const EDITION_MAX_SUPPLY = 1_000_000
export const EDITION_MAX_ROYALTY_BPS = 1000
const DAY = 86_400
const HOUR = 3600
/**
 * Up to 12 digits before the point and 18 after it, as one MON is 10^18 wei and a 19th decimal
 * could not be kept. `5.` and `.5` pass; a lone point, a sign, a comma or an exponent does not.
 */
const MON = /^(?:\d{1,12}(?:\.\d{0,18})?|\.\d{1,18})$/

/** The contract's own arguments. */
export interface EditionTerms {
  readonly supply: number
  readonly price: bigint
  /** 0 for no end. */
  readonly closesAt: number
  readonly royaltyBps: number
}

export type EditionState = 'open' | 'soldout' | 'ended' | 'closed'

const unixNow = () => Math.floor(Date.now() / 1000)

export function parseMon(text: string): bigint | undefined {
  const value = MON.test(text.trim()) ? parseAmount(text, 18) : undefined
  return typeof value === 'bigint' ? value : undefined
}

export function formatEditionPrice(wei: bigint): string {
  return wei === 0n ? t('free') : exactMon(wei)
}

/** Every digit of it: 1,250.5 MON. */
export function exactMon(wei: bigint): string {
  // Only the whole part is grouped, as a bigint, and the fraction is joined on as text, so no
  // digit passes through a float.
  const [whole = '', fraction] = amountText(wei, 18).split('.')
  return `${BigInt(whole).toLocaleString('en-US')}${fraction ? `.${fraction}` : ''} MON`
}

/** What is wrong with the first of the three that the contract would refuse. */
export function validateEditionTerms(supply: string, price: string, royalty: string): string | undefined {
  // Seven digits let 1000001 through to the limit below, which has a clearer message for it.
  if (!/^\d{1,7}$/.test(supply.trim())) return t('enterSupply')
  if (Number(supply) < 1) return t('noCopies')
  if (Number(supply) > EDITION_MAX_SUPPLY)
    return t('tooManyCopies', { max: EDITION_MAX_SUPPLY.toLocaleString('en-US') })
  // Empty means free. `parseMon` gives undefined for it, so it is told apart here from a price
  // that can't be read.
  const wei = price.trim() === '' ? 0n : parseMon(price)
  if (wei === undefined) return t('enterPrice')
  if (wei >= 2n ** 128n) return t('priceTooLarge')
  // Two decimals at most, so that a percentage is a whole number of basis points: 7.25 is 725.
  if (!/^\d{1,2}(?:\.\d{1,2})?$/.test(royalty.trim())) return t('enterRoyalty')
  return royaltyBpsOf(royalty) > EDITION_MAX_ROYALTY_BPS ? t('royaltyTooLarge') : undefined
}

/** Takes texts that are valid. Without `days` it stays open until it is sold out. */
export function buildEditionTerms(
  supply: string,
  price: string,
  royalty: string,
  days: number,
  now: number = unixNow(),
): EditionTerms {
  return {
    supply: Number(supply),
    price: parseMon(price) ?? 0n,
    closesAt: days > 0 ? now + Math.round(days * DAY) : 0,
    royaltyBps: royaltyBpsOf(royalty),
  }
}

/**
 * Rounded because the product can miss the whole number: 0.29 * 100 is 28.999999999999996 and has
 * to become 29.
 */
const royaltyBpsOf = (percent: string) => Math.round(Number(percent) * 100)

export function editionState(
  { closed, minted, supply, closesAt }: Edition,
  now: number = unixNow(),
): EditionState {
  // The order matters: closed wins over sold out, and sold out over ended.
  if (closed) return 'closed'
  if (minted >= supply) return 'soldout'
  // The second of `closesAt` itself still counts as open.
  return closesAt !== 0 && now > closesAt ? 'ended' : 'open'
}

export function copiesLeft({ supply, minted }: Pick<Edition, 'supply' | 'minted'>): number {
  return Math.max(0, supply - minted)
}

/** Empty without an end ahead. */
export function editionTimeLeft({ closesAt }: Pick<Edition, 'closesAt'>, now: number): string {
  const left = closesAt - now
  if (closesAt === 0 || left <= 0) return ''
  // Whole units, rounded down, and days only from two on: 49 hours are 2 days, while 47 hours stay
  // 47 hours. Below two hours the texts are fixed and take no number.
  if (left >= 2 * DAY) return t('days', { days: Math.floor(left / DAY) })
  if (left >= 2 * HOUR) return t('hours', { hours: Math.floor(left / HOUR) })
  return t(left >= HOUR ? 'hour' : 'soon')
}

export function editionStatusLine(edition: Edition, now: number = unixNow()): string {
  const state = editionState(edition, now)
  const [supply, minted] = [edition.supply, edition.minted].map((count) => count.toLocaleString('en-US'))
  const counts = { supply: supply ?? '', minted: minted ?? '' }
  if (state === 'soldout') return t('lineSoldOut', counts)
  // Ended and closed share one line, without a price or a time left.
  if (state !== 'open') return t('lineClosed', counts)
  const line = t('lineOpen', { ...counts, price: formatEditionPrice(edition.price) })
  return [line, editionTimeLeft(edition, now)].filter(Boolean).join(' · ')
}
