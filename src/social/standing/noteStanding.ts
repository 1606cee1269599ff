import { socialKeys } from '#config/storageKeys/social.ts'
import { asList, asNumber, asRecord } from '#lib/asValue.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { showSocialFx } from '#social/celebrate/showSocialFx.ts'
import { readLocal, writeLocal } from '#social/store/hostedFiles.ts'

import { loadStanding } from './loadStanding.ts'
import type { Quest, Standing } from './standing.ts'
import { standingT } from './texts.ts'

const DAY_MS = 86_400_000

/** Celebrates what is new since the address was last seen, and remembers it. */
export function noteStanding(address: Hex, { xp, rank, quests }: Standing): void {
  const key = address.toLowerCase()
  const memory = asRecord(readLocal(socialKeys.standing))
  const done = quests.filter((quest) => quest.done >= quest.goal)
  if (Object.hasOwn(memory, key)) {
    const before = asRecord(memory[key])
    if (rank.level > (asNumber(before['level']) ?? 0))
      showSocialFx(standingT('fx.rank', { rank: rank.name }), `${xp.toLocaleString('en-US')} XP`, 'rank')
    const seen = asList(before['quests'])
    for (const quest of done)
      if (!seen.includes(periodKey(quest)))
        showSocialFx(standingT('fx.quest'), standingT(`quest.${quest.id}`), 'quest')
  }
  writeLocal(socialKeys.standing, { ...memory, [key]: { level: rank.level, quests: done.map(periodKey) } })
}

/** After the person has posted. Never throws. */
export async function recheckStanding(address: Hex | undefined): Promise<void> {
  if (!address) return
  try {
    noteStanding(address, await loadStanding(address, true))
  } catch {
    // A missed celebration is all that is lost.
  }
}

/** A quest can be done again in the next day or week, which begins on Monday in UTC. */
function periodKey({ id, resets }: Pick<Quest, 'id' | 'resets'>): string {
  const days = Date.now() / DAY_MS
  return `${id}:${Math.floor(resets === 'daily' ? days : (days + 3) / 7)}`
}
