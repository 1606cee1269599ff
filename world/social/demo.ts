/*
 * Writes a small social scene to the chain: profiles, posts, a group, sales and token picks, each
 * sent in the name of one of three personas. The steps run one after another and share one `Demo`.
 * Its `posts` carries ids and roots from a step to the later ones, and its `older` is the map that
 * the feed of calls reads. The order matters, since sales need two of the posts and one pick is
 * filed under the group.
 */
import { parseEther, type Address, type Hex } from 'viem'

import type { Engine } from '#world/evm/engine.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'
import { callAs } from './callAs.ts'
import { drawScene } from './drawScene.ts'
import { inscribeAs, topic } from './inscribeAs.ts'
import { EDITIONS, GLISK_MARKET, setUp as markets } from './markets.ts'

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
  /** Makes a token call older than the chain: by its id, in seconds. */
  older: Map<Hex, number>
}

/** In this order. A feature that builds on posts, such as editions, adds a step of its own. */
const STEPS: readonly ((demo: Demo) => Promise<void>)[] = [profiles, posts, group, sales, calls]

/** Fills the feed. Beside `social`, since most tests want it empty. */
export async function setUp(ground: Ground): Promise<void> {
  // `markets` comes first because its set-up registers the contracts that the steps call, and
  // because it passes on the `older` map that the feed reads. A new map here would leave the picks
  // undated.
  const { older } = await ground.use(markets)
  ground.onEvm('monad', async (engine) => {
    const demo: Demo = { engine, posts: {}, older }
    for (const step of STEPS) await step(demo)
  })
}

async function profiles({ engine }: Demo) {
  // The keys have to match those of `PEOPLE`, because the loop looks up each bio by the persona's
  // name. `Object.entries` widens the keys to strings, which is why the lookup needs a cast.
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
    // `topic` hashes the address as it is written, so its letter case matters. Those in `PEOPLE`
    // are all in lower case.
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
  // A reply's `ref` is the id of its parent and not a topic, so the parent has to be inscribed
  // first.
  await inscribeAs(engine, PEOPLE.kenji, {
    text: 'そこ、どこですか？ きれい。',
    kind: 1,
    ref: harbour.id,
  })
  const ridge = await inscribeAs(engine, PEOPLE.kenji, {
    text: '今朝の尾根。🌄',
    media: picture(drawScene([150, 190, 250], [60, 110, 90], 4)),
  })
  // Fills the shared object in place. `sales` takes `harbour` and `ridge` from it by these names.
  Object.assign(demo.posts, { welcome, harbour, ridge })
}

/**
 * `known` is the same object as `demo.posts`, so what is put into it at the end reaches the later
 * steps.
 */
async function group({ engine, posts: known }: Demo) {
  const charter = {
    w: 1,
    t: 'brethel',
    name: 'Slow Money',
    about: 'We hold for months, and say why.',
    open: true,
  }
  // The charter goes first, since its id is the subject of the topics for members and for the
  // group's feed.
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

/** Copies of one post at a fixed price, and of another on the market. */
async function sales({ engine, posts: { harbour, ridge } }: Demo) {
  // Without both posts there is nothing to sell, so the step ends quietly. That happens if it is
  // moved ahead of `posts`.
  if (!harbour || !ridge) return
  const { mira, kenji, sol } = PEOPLE
  const editions = { to: EDITIONS, source: 'social/Editions' }
  const market = { to: GLISK_MARKET, source: 'social/GliskMarket' }
  const price = parseEther('2')
  // Mira wrote `harbour` and Kenji wrote `ridge`, so each post is put on sale by its own author.
  // Opening a sale names the post by its root, while minting and buying name it by its id.
  await callAs(engine, mira, { ...editions, functionName: 'open', args: [harbour.root, 100, price, 0, 500] })
  const collected = [harbour.id, 12, sol]
  // The value has to follow the count in `collected`: 12 copies at 2 coins each make 24.
  await callAs(engine, sol, { ...editions, functionName: 'mint', args: collected, value: 12n * price })

  const terms = [ridge.root, 250, 0, `0x${'00'.repeat(32)}`, 0]
  await callAs(engine, kenji, { ...market, functionName: 'ignite', args: terms, value: parseEther('1') })
  const bought = [ridge.id, 2, parseEther('1000')]
  // `callAs` sets the sender's balance to 100 coins before each call, so sending 90 leaves 10 for
  // gas. A value above 100 couldn't be paid.
  await callAs(engine, mira, { ...market, functionName: 'buy', args: bought, value: parseEther('90') })
}

/** Picks of tokens, made before this chain began. */
async function calls({ engine, older, posts: { slowMoney } }: Demo) {
  const { mira, kenji, sol } = PEOPLE
  const open = topic('calls', 'open')
  // Author, symbol, age in days, note and the ref it is filed under. Mira's pick goes to the feed
  // of the group, the others to the open topic.
  const picks = [
    [sol, 'COMET', 11, 'Three devs, no token sale, and they answer questions.', open],
    [sol, 'gMON', 8, 'Staked MON that I can still move.', open],
    [sol, 'ZELVAR', 5, 'I use it every day.', open],
    [kenji, 'WBTC', 6, '長く持つならこれ。', open],
    [mira, 'aprMON', 3, 'Boring on purpose.', topic('brethel.feed', slowMoney?.id ?? '')],
  ] as const
  for (const [author, symbol, days, note, ref] of picks) {
    // Lower case is needed, because `calls.ts` compares this text with lowered addresses and
    // doesn't lower it.
    const token = tokenAddress('monad', symbol).toLowerCase()
    const text = JSON.stringify({ w: 1, t: 'call', token, note })
    const { id } = await inscribeAs(engine, author, { text, kind: 16, ref })
    // The id is known only once the pick is inscribed. The feed subtracts these seconds from the
    // block's time, so 3 days become 259200.
    older.set(id, days * 86_400)
  }
}
