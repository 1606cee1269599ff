/** For comparing addresses: only hexadecimal ones, and Bitcoin's kind when it is all capitals, are the same in capitals. */
export function normalizeRecipient(address: string): string {
  const text = address.trim()
  const isHex = /^0x[0-9a-f]*$/i.test(text)
  // Upper case makes a smaller QR code (BIP 173).
  const isBech32 = /^[A-Z]{2,}1[02-9AC-HJ-NP-Z]{6,}$/.test(text)
  return isHex || isBech32 ? text.toLowerCase() : text
}
