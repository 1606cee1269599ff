import { createContext } from 'react'

/** What every panel under it is called until its code is there. */
export const ComingTitle = createContext<string | undefined>(undefined)
