import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

/** A payment of XRP itself. Accounts are 20-byte ids. */
export interface XrpPaymentFields {
  amountDrops: bigint
  feeDrops: bigint
  sequence: number
  lastLedgerSequence: number
  destinationTag?: number
  signingPublicKey: Uint8Array
  account: Uint8Array
  destination: Uint8Array
}

const PAYMENT = 0
// Only the canonical form of a signature counts, so nobody can change the transaction's id on its way.
const FULLY_CANONICAL = 0x80000000

/** The fields in the one order that the ledger accepts, with the signature among them once there is one. */
export function encodeXrpPayment(payment: XrpPaymentFields, signature?: Uint8Array): Uint8Array {
  const { destinationTag } = payment
  const u16 = (value: number) => new ByteWriter('big').u16(value).done()
  const u32 = (value: number) => new ByteWriter('big').u32(value).done()
  return concatBytes(
    field(1, 2, u16(PAYMENT)),
    field(2, 2, u32(FULLY_CANONICAL)),
    field(2, 4, u32(payment.sequence)),
    ...(destinationTag === undefined ? [] : [field(2, 14, u32(destinationTag))]),
    field(2, 27, u32(payment.lastLedgerSequence)),
    field(6, 1, drops(payment.amountDrops)),
    field(6, 8, drops(payment.feeDrops)),
    field(7, 3, sized(payment.signingPublicKey)),
    ...(signature ? [field(7, 4, sized(signature))] : []),
    field(8, 1, sized(payment.account)),
    field(8, 3, sized(payment.destination)),
  )
}

function field(type: number, code: number, value: Uint8Array): Uint8Array {
  const head = code < 16 ? [(type << 4) | code] : [type << 4, code]
  return concatBytes(Uint8Array.from(head), value)
}

function drops(amount: bigint): Uint8Array {
  // A larger number would spill into the bits that say what kind of amount it is.
  if (amount < 0n || amount >= 2n ** 62n) throw new RangeError('No such amount of XRP')
  return new ByteWriter('big').u64(amount | (2n ** 62n)).done()
}

/** One byte tells the length, which is enough for keys, signatures and accounts. */
function sized(value: Uint8Array): Uint8Array {
  if (value.length > 192) throw new Error('field too long')
  return concatBytes(Uint8Array.of(value.length), value)
}
