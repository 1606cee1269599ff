import type { ReactNode } from 'react'

import { AddressGroups } from './AddressGroups.tsx'
import { Face } from './Face.tsx'

export interface PartyProps {
  /** Their role: "To", "From", "Spender". */
  label: string
  /** A contact or a resolved name; for a stranger, words that say so. */
  name: string
  address: string
  /** Instead of the face made from the name. */
  mark?: ReactNode
}

/** The other side of a payment, with the whole address. */
export function Party({ label, name, address, mark }: PartyProps) {
  return (
    <div className="z-pane z-pane--pad z-party">
      {mark ?? <Face name={name} seed={address} />}
      <div>
        <p className="z-sub">{label}</p>
        <p className="z-name">{name}</p>
      </div>
      <AddressGroups address={address} />
    </div>
  )
}
