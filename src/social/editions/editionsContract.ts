/*
 * Sets up how editions are sent to their contract and how its refusals become sentences.
 * `mapEditionError` is handed to `saleContract` as `reasonOf`, next to the gas limits and the
 * signer. Sending goes through `editions`, while reads take the address and ABI from `EDITIONS`.
 */
import { EDITIONS_ADDRESS } from '#config/deployment/social.ts'
import { EDITIONS_ABI } from '#core/social/contracts/editionsAbi.ts'
import { EDITION_GAS_CAP } from '#core/social/limits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { namedRevert } from '#social/sales/namedRevert.ts'
import { saleContract } from '#social/sales/saleContract.ts'

import { t } from './texts.ts'

/** An earlier one wins where a failure names several. */
const EDITION_ERRORS = {
  SoldOut: 'soldOut',
  SaleEnded: 'saleEnded',
  PostRetracted: 'retracted',
  WrongPayment: 'wrongPayment',
  AlreadyOpen: 'alreadyOpen',
  OnMarket: 'onMarket',
  NotAuthor: 'notAuthor',
  NothingOwed: 'nothingOwed',
  NotOpen: 'noEdition',
  BadSupply: 'badTerms',
  BadRoyalty: 'badTerms',
  BadDeadline: 'badTerms',
  InsufficientBalance: 'notHeld',
  TransferToNonERC1155ReceiverImplementer: 'cannotHold',
} as const

/**
 * Gives undefined for a failure that names no error of the table. Several errors can share a
 * sentence: a bad supply, royalty or deadline all read as bad terms.
 */
export function mapEditionError(failure: unknown): string | undefined {
  const meaning = namedRevert(failure, EDITION_ERRORS)
  return meaning && t(meaning)
}

/** Copies of a post at a fixed price. */
export const editions = saleContract({
  address: EDITIONS_ADDRESS,
  gas: { marginPercent: 20, extra: 10_000n, max: EDITION_GAS_CAP },
  signer: 'signSocialEditionTx',
  // A function, so the sentence is looked up when it is needed and not once while the module
  // loads.
  notLive: () => t('notLive'),
  tooMuchGas: () => t('tooMuchGas'),
  reasonOf: mapEditionError,
})

/** For reads, once `editions.isLive` has said yes. */
export const EDITIONS = { address: EDITIONS_ADDRESS as Hex, abi: EDITIONS_ABI }
