/** A bank's account number, with or without its spaces, also as an invoice writes it: "IBAN: DE89 3704 …". */
export function isIban(text: string): boolean {
  const bare = text
    .toUpperCase()
    .replace(/[\s-]/g, '')
    .replace(/^IBAN:?/, '')
  if (!/^[A-Z]{2}\d{2}[A-Z\d]{11,30}$/.test(bare)) return false
  // The first four characters go last, and a letter counts from 10.
  const digits = (bare.slice(4) + bare.slice(0, 4)).replace(/[A-Z]/g, (letter) =>
    String(parseInt(letter, 36)),
  )
  return BigInt(digits) % 97n === 1n
}
