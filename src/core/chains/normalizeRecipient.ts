import { decodeTonAddress, isValidTonAddress, tonAddress } from './ton/tonAddress.ts'

/** For comparing addresses: texts that pay the same account become the same text. */
export function normalizeRecipient(address: string): string {
  const text = address.trim().replace(/^bitcoincash:/i, '')
  const isHex = /^0x[0-9a-f]*$/i.test(text)
  // Other networks' addresses are longer than the EVM's, and may lose their leading zeros.
  if (isHex && text.length > 42) return `0x${text.slice(2).toLowerCase().padStart(64, '0')}`
  // Upper case makes a smaller QR code (BIP 173).
  const isBech32 = /^[A-Z]{2,}1[02-9AC-HJ-NP-Z]{6,}$/.test(text)
  if (isHex || isBech32) return text.toLowerCase()
  return isValidTonAddress(text) ? normalizeTonAddress(text) : text
}

/** An address on TON also says whether money may come back ("EQ…") or not ("UQ…"). */
function normalizeTonAddress(text: string): string {
  const { workchain, accountId } = decodeTonAddress(text)
  return workchain === 0 ? tonAddress(accountId) : text
}
