/*
 * Binds the market contract to the shared sale code and turns its reverts into sentences. `market`
 * carries the address, the limits for gas and the signer, and other modules send their reads
 * through its `inTurn`. `MARKET` is the bare address and ABI that those reads spread into their
 * calls.
 */
import { GLISK_MARKET_ADDRESS } from '#config/deployment/social.ts'
import { GLISK_ABI } from '#core/social/contracts/gliskAbi.ts'
import { GLISK_GAS_CAP } from '#core/social/limits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { namedRevert } from '#social/sales/namedRevert.ts'
import { saleContract } from '#social/sales/saleContract.ts'

import { t } from './texts.ts'

/** An earlier one wins where a failure names several. */
const GLISK_ERRORS = {
  CurveMoved: 'curveMoved',
  NotEnoughMon: 'notEnoughMon',
  TooLittle: 'tooLittle',
  TradeTooLarge: 'tradeTooLarge',
  CapReached: 'capReached',
  PostRetracted: 'retracted',
  AlreadyIgnited: 'alreadyIgnited',
  HasEdition: 'hasEdition',
  NotAuthor: 'notAuthor',
  BadBrethel: 'badBrethel',
  NothingOwed: 'nothingOwed',
  BadRecipient: 'badRecipient',
  NotIgnited: 'notIgnited',
  PoolShort: 'poolShort',
  InsufficientBalance: 'notHeld',
  TransferToNonERC1155ReceiverImplementer: 'cannotHold',
} as const

/**
 * Gives nothing for a failure that names none of the errors above, so a caller needs words of its
 * own for that case.
 */
export function mapGliskError(failure: unknown): string | undefined {
  const meaning = namedRevert(failure, GLISK_ERRORS)
  return meaning && t(meaning)
}

/** Copies of a post on a curve. */
export const market = saleContract({
  address: GLISK_MARKET_ADDRESS,
  gas: { marginPercent: 25, extra: 20_000n, max: GLISK_GAS_CAP },
  signer: 'signSocialGliskTx',
  // Functions, so that the text is looked up when it is needed and not when the module loads.
  notLive: () => t('notLive'),
  tooMuchGas: () => t('tooMuchGas'),
  reasonOf: mapGliskError,
})

/** For reads, once `market.isLive` has said yes. */
export const MARKET = { address: GLISK_MARKET_ADDRESS as Hex, abi: GLISK_ABI }
