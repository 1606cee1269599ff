/** The account holds less than a payment and its fee come to. Nothing was signed. */
export class FeeShortError extends Error {}

/** Whether a payment wasn't sent for lack of money, by our own count or by a node's. */
export const isFeeShort = (error: unknown): boolean =>
  error instanceof FeeShortError || (error instanceof Error && /insufficient funds/i.test(error.message))
