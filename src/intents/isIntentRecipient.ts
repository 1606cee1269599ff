import { isContactAddress } from '#app/contacts/contactKinds.ts'
import { isCoinAddress } from '#core/chains/isCoinAddress.ts'
import type { IntentKind } from '#intents/core/intentChains.ts'

export function isIntentRecipient(kind: IntentKind, text: string): boolean {
  if (text.trim() === '') return false
  return kind === 'evm' || kind === 'solana' ? isContactAddress(kind, text) : isCoinAddress(kind, text)
}
