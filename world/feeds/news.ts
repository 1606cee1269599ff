/*
 * Builds a fixed set of headlines and serves them as one JSON file. Their times are set once, when
 * the world is made, relative to its clock. The caller gets the service and the same list of
 * items, so a test can compare the two.
 */
import type { Clock } from '#world/clock.ts'

export interface Headline {
  url: string
  title: string
  source: string
  /** Unix seconds. */
  at: number
}

/**
 * Source, page without its scheme, title, and age in minutes. An age of 12 puts the story 720
 * seconds before the start.
 */
const STORIES = [
  ['coindesk', 'coindesk.com/markets/evening-volumes', 'Evening volumes fall to the lowest of the year', 12],
  ['theblock', 'theblock.co/post/1001/harbour-payroll', 'A shipyard pays its crews in dollars on chain', 55],
  ['decrypt', 'decrypt.co/1002/lost-key-found', 'A phrase lost for nine years turns up in a cookbook', 140],
  [
    'cointelegraph',
    'cointelegraph.com/news/small-nodes',
    'Why small nodes matter when large ones sleep',
    300,
  ],
  ['defiant', 'thedefiant.io/news/rates-drift', 'Lending rates drift apart, and nobody is sure why', 900],
  ['protos', 'protos.com/the-exchange-that-was-not/', 'The exchange that existed only on a brochure', 1500],
  [
    'bitcoinmagazine',
    'bitcoinmagazine.com/culture/old-miners',
    'Old miners heat a greenhouse up north',
    2400,
  ],
  [
    'cryptoslate',
    'cryptoslate.com/bridges-after-dark/',
    'Bridges after dark: who watches the watchers',
    3200,
  ],
] as const

/** The file that the operator gathers. Its links lead out of this world. */
export function news(clock: Clock) {
  const items: Headline[] = STORIES.map(([source, page, title, minutesAgo]) => ({
    source,
    url: `https://${page}`,
    title,
    at: Math.floor(clock.now() / 1000) - minutesAgo * 60,
  }))
  // Only updatedAt follows the clock on each request; the stories keep their times and so grow
  // older.
  const service = () => Response.json({ v: 1, updatedAt: Math.floor(clock.now() / 1000), items })
  return { service, headlines: items }
}
