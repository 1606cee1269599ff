import { attempt } from './attempt.ts'

/** A switch in local storage, "1" or "0". One that can't be read is off. */
export const readLocalFlag = (key: string): boolean => attempt(() => localStorage.getItem(key)) === '1'

/** A browser that refuses is ignored: the choice then lasts as long as the screen. */
export function writeLocalFlag(key: string, on: boolean): void {
  attempt(() => localStorage.setItem(key, on ? '1' : '0'))
}
