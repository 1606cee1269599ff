import { useState } from 'react'

export interface Fold {
  open: boolean
  onToggle: (open: boolean) => void
}

/** At most one row of a list is open. Gives the props of an `UnfoldRow` for its key. */
export function useOpenRow(): (key: string) => Fold {
  const [openKey, setOpenKey] = useState<string>()
  return (key) => ({ open: key === openKey, onToggle: (opens) => setOpenKey(opens ? key : undefined) })
}
