import { KURU2_ERRORS } from './current/kuru2Errors.ts'
import { kuruT as t } from './texts.ts'

const SENTENCES = {
  InsufficientBalance: 'revert.balance',
  PostOnlyError: 'kuru.place.postOnlyNotPlaced',
  MarketStateError: 'notTrading',
  ProtocolPaused: 'revert.paused',
  WithdrawalsFrozen: 'revert.frozen',
  WithdrawalLimitExceeded: 'revert.capacity',
  OrderAlreadyFilledOrCancelled: 'revert.gone',
  OrderSlotOccupied: 'revert.slots',
} as const

/** Our sentence for one of the venue's custom errors. Any other reason is a stranger's text and gets none. */
export function kuruRevertText(reason: string): string | undefined {
  if (Object.hasOwn(SENTENCES, reason)) return t(SENTENCES[reason as keyof typeof SENTENCES])
  const isKnown = KURU2_ERRORS.some((item) => item.type === 'error' && item.name === reason)
  return isKnown ? t('kuru.reverted', { code: reason }) : undefined
}
