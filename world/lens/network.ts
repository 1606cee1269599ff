/*
 * Holds the posts that the API and the published file show, and merges those made on the chain
 * into them. A few posts are written at creation; later `all` and `posted` first read the feed's
 * new logs, fetch each post's content from the storage and pass it to `say`. Reads are queued on
 * one promise and remember the last block they saw, so a log is added once.
 */
import { decodeEventLog, type Address, type Hex } from 'viem'

import type { Clock } from '#world/clock.ts'
import { contract } from '#world/contracts/compile.ts'
import type { EvmChain } from '#world/evm/chain.ts'
import { addressFor } from '#world/evm/place.ts'

import type { Grove } from './grove.ts'

export const FEED: Address = '0xcB5E109FFC0E15565082d78E68dDDf2573703580'
export const GRAPH: Address = '0x433025d9718302E7B2e1853D712d96F00764513F'

export interface Person {
  address: Address
  handle: string | null
  name: string
}

/** The visitor's own account on Lens, and whom she follows there. */
export const ALICE: Person = { address: addressFor('lens alice'), handle: 'alice', name: 'Alice' }
const MIRA: Person = { address: addressFor('lens mira'), handle: 'mira', name: 'Mira' }
const KENJI: Person = { address: addressFor('lens kenji'), handle: 'kenji', name: '健二 Kenji' }
export const PEOPLE = [ALICE, MIRA, KENJI]

export interface Said {
  id: string
  by: Person
  text: string
  at: number
  /** As they are written in posts: `https://…` or `lens://…`. */
  images: readonly string[]
  video?: boolean
  commentOn?: string
  likes: number
}

export type LensNetwork = ReturnType<typeof createNetwork>

/** What was posted, newest first. Posts of the chain join it whenever somebody asks. */
export function createNetwork(clock: Clock, grove: Grove, chain: EvmChain) {
  const said: Said[] = []
  const say = (by: Person, text: string, more: Partial<Said> = {}): Said => {
    // `more` is spread last, so it can replace the defaults, the id included: posts of the chain
    // bring their own number.
    const one = { id: `world${said.length + 1}`, by, text, at: clock.now(), images: [], likes: 3, ...more }
    said.unshift(one)
    return one
  }
  // `say` puts a post in front without sorting, so the opening posts have to be written from the
  // oldest to the newest.
  const ago = (minutes: number) => clock.now() - minutes * 60_000
  say(KENJI, '雨の日の市場。', { at: ago(200), images: [grove.drawn(2), grove.drawn(3), grove.drawn(5)] })
  const pier = say(MIRA, 'The night market is back on the pier. Bring $USDC, they finally take it.', {
    at: ago(45),
    images: [grove.drawn(7)],
    likes: 1_234,
  })
  say(KENJI, 'See you there!', { at: ago(40), commentOn: pier.id })
  say(MIRA, 'Two minutes of waves.', { at: ago(12), video: true })

  let seenBlock = 0
  /** One at a time, or a post would be read twice. */
  let reading: Promise<unknown> = Promise.resolve()
  const readChain = async () => {
    // Reading alone doesn't start it.
    if (!(await chain.history())) return
    const { ask } = await chain.engine()
    const newest = Number(await ask('eth_blockNumber'))
    const range = { fromBlock: hex(seenBlock + 1), toBlock: hex(newest), address: FEED }
    // Without new blocks the range would start after its end.
    if (newest <= seenBlock) return
    for (const log of await ask<{ data: Hex; topics: [Hex, ...Hex[]] }[]>('eth_getLogs', [range])) {
      const { args } = decodeEventLog({ abi: contract('lens/LensFeed').abi, ...log })
      const post = args as unknown as { id: bigint; author: Address; contentURI: string; repliedId: bigint }
      const { lens } = JSON.parse(grove.read(post.contentURI)) as { lens: Metadata }
      // Main image first, then the attachments; entries without an item drop out.
      const pictures = [lens.image, ...(lens.attachments ?? [])].flatMap((one) => one?.item ?? [])
      say(personAt(post.author), lens.content ?? '', {
        id: String(post.id),
        images: pictures,
        likes: 0,
        ...(post.repliedId > 0n && { commentOn: idOfNumber(post.repliedId) }),
      })
    }
    // Moved on after the loop, so the next read starts one block behind the last one handled.
    seenBlock = newest
  }
  return {
    say,
    all: async () => {
      // `reading` is replaced before the wait, so a second caller queues behind this read. The
      // result is the live list, not a copy; the API counts likes on its objects.
      await (reading = reading.then(readChain))
      return said
    },
    posted: async () => {
      await (reading = reading.then(readChain))
      // Compared by identity, which works for posts of the chain because `personAt` returns the
      // very object from `PEOPLE`.
      return said.filter(({ by }) => by === ALICE)
    },
  }
}

interface Metadata {
  content?: string
  image?: { item: string }
  attachments?: { item: string }[]
}

const hex = (number: number): Hex => `0x${number.toString(16)}`
const personAt = (address: Address) =>
  PEOPLE.find((one) => one.address === address) ?? { address, handle: null, name: '' }

// On the chain a post is a number. Those that were there before have numbers from a thousand on.
export const numberOf = (id: string): bigint =>
  id.startsWith('world') ? 1_000n + BigInt(id.slice('world'.length)) : BigInt(id)
/**
 * The way back: 1002n gives "world2", 7n gives "7". The feed's own numbers have to stay at or
 * below a thousand, or replies to them would point to a "world" id.
 */
const idOfNumber = (number: bigint) => (number > 1_000n ? `world${number - 1_000n}` : String(number))
