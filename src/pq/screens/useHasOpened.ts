import { useState } from 'react'

/** Whether the account could ever be shown. From then on it stays: one false answer of a node must not close a payment. */
export function useHasOpened(isOpen: boolean): boolean {
  const [hasOpened, setHasOpened] = useState(isOpen)
  if (isOpen && !hasOpened) setHasOpened(true)
  return isOpen || hasOpened
}
