import { shortAddress } from '#lib/format/address.ts'

/**
 * An address with the parts brighter that people compare: the first six and the last four characters.
 * `short` leaves out the middle; screen readers and copying still get all of it from `AddressTicket`.
 */
export function AddressText({ address, short = false }: { address: string; short?: boolean }) {
  if (address.length <= 14) return <span className="z-mono">{address}</span>
  if (short) {
    return (
      <span className="z-mono" title={address}>
        {shortAddress(address)}
      </span>
    )
  }
  return (
    <span className="z-mono">
      <b>{address.slice(0, 6)}</b>
      {address.slice(6, -4)}
      <b>{address.slice(-4)}</b>
    </span>
  )
}
