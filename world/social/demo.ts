import type { Address, Hex } from 'viem'

import type { Engine } from '#world/evm/engine.ts'
import type { Ground } from '#world/ground.ts'
import { drawScene } from './drawScene.ts'
import { inscribeAs, topic } from './inscribeAs.ts'
import { setUp as social } from './setUp.ts'

/** Personas of people who are already there. Their posts are the visitor's first feed. */
export const PEOPLE = {
  mira: '0x317a000000000000000000000000000000000001',
  kenji: '0x6e71000000000000000000000000000000000002',
  sol: '0x501a000000000000000000000000000000000003',
} as const satisfies Record<string, Address>

/** What the demo's steps have inscribed, for the later ones. */
export interface Demo {
  engine: Engine
  /** By a short name. */
  posts: Record<string, { id: Hex; root: Hex }>
}

/** In this order. A feature that builds on posts, such as editions, adds a step of its own. */
const STEPS: readonly ((demo: Demo) => Promise<void>)[] = [profiles, posts, group]

/** Fills the feed. Beside `social`, since most tests want it empty. */
export async function setUp(ground: Ground): Promise<void> {
  await ground.use(social)
  ground.onEvm('monad', async (engine) => {
    const demo: Demo = { engine, posts: {} }
    for (const step of STEPS) await step(demo)
  })
}

async function profiles({ engine }: Demo) {
  const bios = {
    mira: 'Lisbon. Long walks, small positions.',
    kenji: '東京。コードと写真。',
    sol: 'I read contracts so that you sleep.',
  }
  for (const [name, address] of Object.entries(PEOPLE)) {
    const profile = {
      w: 1,
      t: 'profile',
      name: name[0]?.toUpperCase() + name.slice(1),
      bio: bios[name as keyof typeof bios],
    }
    await inscribeAs(engine, address, {
      text: JSON.stringify(profile),
      kind: 10,
      ref: topic('profile', address),
    })
  }
}

async function posts(demo: Demo) {
  const { engine } = demo
  const picture = (bytes: Buffer) => [{ mime: 'image/png', bytes }]
  const welcome = await inscribeAs(engine, PEOPLE.sol, {
    text: 'Everything here is written on Monad. Nobody can take it down, and nobody has to be asked for it.',
  })
  const harbour = await inscribeAs(engine, PEOPLE.mira, {
    text: 'First light over the harbour. Bought a little $USDC back before breakfast.',
    media: picture(drawScene([250, 170, 130], [70, 80, 120], 1)),
  })
  await inscribeAs(engine, PEOPLE.kenji, {
    text: 'そこ、どこですか？ きれい。',
    kind: 1,
    ref: harbour.id,
  })
  const ridge = await inscribeAs(engine, PEOPLE.kenji, {
    text: '今朝の尾根。🌄',
    media: picture(drawScene([150, 190, 250], [60, 110, 90], 4)),
  })
  Object.assign(demo.posts, { welcome, harbour, ridge })
}

/** An open group with a second member. */
async function group({ engine, posts: known }: Demo) {
  const charter = {
    w: 1,
    t: 'brethel',
    name: 'Slow Money',
    about: 'We hold for months, and say why.',
    open: true,
  }
  const founded = await inscribeAs(engine, PEOPLE.sol, {
    text: JSON.stringify(charter),
    kind: 11,
    ref: topic('brethels', 'registry'),
  })
  await inscribeAs(engine, PEOPLE.mira, {
    text: JSON.stringify({ w: 1, t: 'join' }),
    kind: 12,
    ref: topic('brethel.members', founded.id),
  })
  await inscribeAs(engine, PEOPLE.sol, {
    text: 'Rule one: if you can’t say it in a sentence, don’t buy it.',
    kind: 14,
    ref: topic('brethel.feed', founded.id),
  })
  known['slowMoney'] = founded
}
