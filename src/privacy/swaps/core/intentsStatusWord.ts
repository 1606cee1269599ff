const WORDS = new Map([
  ['PENDING_DEPOSIT', 'wait'],
  ['KNOWN_DEPOSIT_TX', 'confirmation'],
  ['INCOMPLETE_DEPOSIT', 'confirmation'],
  ['PROCESSING', 'exchanging'],
])

/** A status of the intents network in the exchange's words. */
export const intentsStatusWord = (status: string): string => WORDS.get(status) ?? status.toLowerCase()
