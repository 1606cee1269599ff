/*
 * Turns a decoded revert into a sentence for the user, trying the least informative cases first: a
 * bare selector, no reason, a panic code, a reason that is no LFJ error, then a named error.
 */
import type { Hex } from 'viem'

import { quotedRevert } from '#defi/lending/markets/sendLendTx.ts'

import { LB_ERRORS } from './core/lbAbi.ts'
import { lbStepT as t } from './stepTexts.ts'

const LB_ERROR_TEXTS = [
  'LBRouter__PairNotCreated',
  'LBRouter__LengthsMismatch',
  'LBRouter__IdSlippageCaught',
  'LBRouter__AmountSlippageCaught',
  'LBRouter__DeadlineExceeded',
  'LBRouter__InsufficientAmountOut',
  'LBRouter__WrongNativeLiquidityParameters',
  'LBPair__ZeroAmount',
  'LBPair__ZeroShares',
  'LBToken__SpenderNotApproved',
  'LBToken__BurnExceedsBalance',
] as const

export function describeLbRevert(reason: string, args: readonly unknown[], selector?: Hex): string {
  if (selector) return t('unknownError', { selector })
  if (reason === '') return t('noReason')
  // Solidity's panic codes arrive as bare numbers, such as 17 for arithmetic overflow.
  if (/^\d{1,3}$/.test(reason)) return `Panic ${reason}`
  if (!LB_ERRORS.some(({ name }) => name === reason)) return quotedRevert('LFJ', reason)
  const signature = `${reason}(${args.join(', ')})`
  const known = LB_ERROR_TEXTS.find((name) => name === reason)
  // An error without a text of its own still shows its name and arguments.
  return known ? `${t(known)} [${signature}]` : signature
}
