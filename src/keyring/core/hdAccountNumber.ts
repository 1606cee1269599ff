/** The derivation number in the id of an account that comes from a phrase; nothing for any other text. */
export function hdAccountNumber(accountId: string): number | undefined {
  const digits = /^hd:[\w-]{1,64}:(\d{1,6})$/.exec(accountId)?.[1]
  return digits === undefined ? undefined : Number(digits)
}
