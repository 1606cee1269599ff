import { AddressGroups } from './AddressGroups.tsx'
import { Face } from './Face.tsx'
import { RowMark } from './RowMark.tsx'

export interface PartyProps {
  /** Their role: "To", "From", "Spender". */
  label: string
  /** A contact or a resolved name; for a stranger, words that say so. */
  name: string
  address: string
  /** `name` is nobody's name, so no face is made from it. */
  stranger?: boolean
  /** Their face is made from it, where the address is made for this payment alone. */
  seed?: string | undefined
}

/** The other side of a payment, with the whole address. */
export function Party({ label, name, address, stranger = false, seed = address }: PartyProps) {
  return (
    <div className="z-pane z-pane--pad z-party">
      {stranger ? <RowMark icon="person" /> : <Face name={name} seed={seed} />}
      <div>
        <p className="z-sub">{label}</p>
        <p className="z-name">{name}</p>
      </div>
      <AddressGroups address={address} />
    </div>
  )
}
