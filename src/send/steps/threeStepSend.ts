// A dollar coin counts as one dollar.

import type { ArgsOf } from '#app/navigation/PanelArgs.ts'
import type { Contact } from '#app/contacts/contact.ts'
import { isContactAddress } from '#app/contacts/contactKinds.ts'
import { SOLANA_ADDRESS } from '#core/chains/addressClass.ts'
import { chainById, CHAINS } from '#core/chains/chains.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { isImplicitNearAccount } from '#core/chains/near/nearAccountId.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import { shortAddress } from '#lib/format/address.ts'
import { howKnown } from '#portfolio/core/howKnown.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

export interface SendRecipient {
  /** What the person reads. */
  label: string
  to: string
  /** Set for somebody without an address of their own to show: each payment gets a new one. */
  privately?: PrivateRecipient
}

export interface PrivateRecipient {
  /** For the panel that pays them. */
  recipient: ArgsOf<'stealthsend'>['recipient']
  /** Whether that panel can pay from this holding. */
  takes: (row: PortfolioRow) => boolean
}

export function isDirectRecipient(text: string): boolean {
  return (
    isHexAddress(text) ||
    SOLANA_ADDRESS.test(text) ||
    isNearName(text) ||
    /^[a-z0-9._-]+\.(?:eth|sol)$/i.test(text)
  )
}

/** An @handle, a #id or a contact card: who it is stands in the mail contract. */
export const isLookedUp = (text: string): boolean =>
  /^[@＠][a-z0-9_.-]{1,32}$/i.test(text) || /^#[1-9]\d*$/.test(text) || /^zelvar:mail/i.test(text)

/** It has the shape of an address, but its checksum or its length in bytes is wrong. */
export function isMistyped(text: string): boolean {
  if (isHexAddress(text)) return !isContactAddress('evm', text)
  return SOLANA_ADDRESS.test(text) && !isContactAddress('solana', text)
}

const isNearName = (text: string) => /^[a-z0-9_.-]+\.near$/.test(text)

/** It is paid in NEAR, on a sheet of its own. The hex form comes only from the recent recipients. */
export const isNearAccount = (text: string): boolean => isNearName(text) || isImplicitNearAccount(text)

/** Addresses get short, names stay. */
export function shortRecipient(to: string): string {
  return isHexAddress(to) || SOLANA_ADDRESS.test(to) || isImplicitNearAccount(to) ? shortAddress(to) : to
}

/** The list of recent recipients also has Bitcoin's and other coins' addresses. */
const isReachedInDollars = (text: string): boolean =>
  isNearAccount(text) || (isDirectRecipient(text) && !isMistyped(text))

export function knownRecipients(contacts: readonly Contact[], recents: readonly string[]): SendRecipient[] {
  const same = (one: string, other: string) => normalizeRecipient(one) === normalizeRecipient(other)
  const known = contacts.slice(0, 8).map(({ label, address }): SendRecipient => ({ label, to: address }))
  for (const recent of recents.filter(isReachedInDollars).slice(0, 4)) {
    if (known.some(({ to }) => same(to, recent))) continue
    const contact = contacts.find(({ address }) => same(address, recent))
    known.push({ label: contact?.label ?? shortRecipient(recent), to: recent })
  }
  return known
}

export function familyOf(to: string): 'evm' | 'solana' | undefined {
  if (isHexAddress(to) || /\.eth$/i.test(to)) return 'evm'
  return SOLANA_ADDRESS.test(to) || /\.sol$/i.test(to) ? 'solana' : undefined
}

/** Networks that haven't answered may have something. */
export function meansFor(
  { to, privately }: Pick<SendRecipient, 'to' | 'privately'>,
  cash: readonly PortfolioRow[],
  portfolio: Portfolio | undefined,
): 'dollars' | 'coins' | 'nothing' | 'reading' | 'unread' {
  const family = familyOf(to)
  const isReached = (id: string) => (privately ? id === 'monad' : chainById(id)?.kind === family)
  const pays = (row: PortfolioRow) => row.ui > 0 && isReached(row.chainId) && privately?.takes(row) !== false
  if (cash.some(pays)) return 'dollars'
  const networks = CHAINS.map(({ id }) => id).filter(isReached)
  const known = howKnown(portfolio, networks)
  if (known !== 'known') return known
  return portfolio?.rows.some(pays) ? 'coins' : 'nothing'
}

/** Each is only asked where the answer counts. */
export interface NetworkJudge {
  /** The same person was paid there. */
  readonly wasPaidOn: (row: PortfolioRow) => boolean
  readonly canPayFee: (row: PortfolioRow) => boolean
  /** What is sent there may be lost. */
  readonly isDoubtful: (row: PortfolioRow) => boolean
}

/**
 * The one at home, else USDC on Monad, else the largest, of those with enough whose fee can be paid. Another goes before it where the same
 * person was paid before, or where this one's money may be lost.
 */
export function payingRow(
  cash: readonly PortfolioRow[],
  to: string,
  amount: number,
  homeChainId: string,
  judge?: NetworkJudge,
): PortfolioRow | undefined {
  const family = familyOf(to)
  const rows = cash
    .filter(({ ui, chainId }) => ui > 0 && (!family || chainById(chainId)?.kind === family))
    .toSorted((a, b) => b.ui - a.ui)
  const enough = rows.filter((row) => covers(row, amount))
  const able = judge ? enough.filter(judge.canPayFee) : enough
  const choices = able.length > 0 ? able : enough
  const usual =
    choices.find(({ chainId }) => chainId === homeChainId) ?? choices.find(isMonadUsdc) ?? choices[0]
  if (!usual || !judge || judge.wasPaidOn(usual)) return usual ?? rows[0]
  const others = able.filter((row) => row !== usual)
  const known = others.find(judge.wasPaidOn)
  if (known || !judge.isDoubtful(usual)) return known ?? usual
  return others.find((row) => !judge.isDoubtful(row)) ?? usual
}

const isMonadUsdc = ({ chainId, token }: PortfolioRow) =>
  chainId === 'monad' && token.symbol.toUpperCase() === 'USDC'

/** Private balances exist on Monad, and pay addresses only. */
export function canHideAmount({ to, privately }: SendRecipient, row: PortfolioRow | undefined): boolean {
  return row !== undefined && isMonadUsdc(row) && !privately && isHexAddress(to)
}

/** In whole cents, and never more than there is: whoever reads $250.00 can send it. */
export function availableUsd({ ui }: Pick<PortfolioRow, 'ui'>): number {
  return Math.floor(ui * 100 + 1e-6) / 100
}

/** Whole tokens are inexact in their last digits. */
export function covers({ ui }: PortfolioRow, amount: number): boolean {
  return ui + 1e-9 >= amount
}
