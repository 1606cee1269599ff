import { createContext, use } from 'react'

/**
 * What an earlier room needs from a later one, such as a component or a function. The room that needs it adds an entry
 * with `declare module '#app/navigation/useSlot.ts'`; the other room fills it in its file under `shell/panels/`.
 */
export interface Slots {}

export const SlotsContext = createContext<Partial<Slots>>({})

/** `undefined` while no room fills the slot: its control is then left out. */
export function useSlot<Name extends keyof Slots>(name: Name): Slots[Name] | undefined {
  return use(SlotsContext)[name]
}
