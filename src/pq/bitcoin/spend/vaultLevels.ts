import type { PqbtcLevel } from '#core/pq/bitcoin/vaultRecords.ts'

/** The levels that new deposits can have. */
export type CurrentLevel = Extract<PqbtcLevel, 'fast2' | 'slow2'>

export const levelKind = (level: PqbtcLevel): 'fast' | 'slow' =>
  level === 'fast' || level === 'fast2' ? 'fast' : 'slow'

/** Still shown and spent, but no longer handed out. */
export const isEarlierLevel = (level: PqbtcLevel): boolean => level === 'fast' || level === 'slow'

export const currentLevelOf = (level: PqbtcLevel): CurrentLevel => `${levelKind(level)}2`

/** The current level of the other kind. */
export const otherLevelOf = (level: PqbtcLevel): CurrentLevel =>
  levelKind(level) === 'fast' ? 'slow2' : 'fast2'

export const isLongSearchLevel = (level: PqbtcLevel): boolean => level === 'slow'
