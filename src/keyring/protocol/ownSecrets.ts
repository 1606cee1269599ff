import type { Family } from './Family.ts'

export interface OwnSecretsMethods {
  /**
   * Whether one of them is six or more words of an own phrase in their order, or an own private key in any spelling
   * (`secretParts` finds them in a text). It says nothing about fewer words, which could be guessed. The first question
   * after an unlock takes longest, so an empty one may be asked ahead.
   */
  isOwnSecret(parts: readonly string[]): boolean
}

export const ownSecrets: Family<OwnSecretsMethods> = {
  isOwnSecret: ['open', 1],
}
