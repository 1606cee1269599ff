/*
 * Serves `social-calls.json` by joining what the chain holds with the market's prices. Each
 * request reads the inscriptions, keeps those whose kind is `CALL`, recovers token and note from
 * the transaction that wrote each one, and prices the pick at its own time and now. `setUp` hands
 * out the `older` map so that other code can backdate a call by its id. The map is read again on
 * each request, so entries that come after `setUp` still count.
 */
import { decodeFunctionData, type Address, type Hex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { contractAt } from '#world/evm/place.ts'
import { TOKENS } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'
import type { Market } from '#world/market/table.ts'
import { INSCRIPTIONS } from './setUp.ts'

const CALL = 16
const HOUR = 3_600_000
const { abi } = contract('social/Inscriptions')

interface Inscription {
  author: Address
  blockNumber: bigint
  timestamp: bigint
  kind: number
  retracted: boolean
  ref: Hex
}

/** The operator's prices of every token that somebody has picked in public. */
export function setUp({ backend, evm, market }: Ground) {
  /** Calls that are older than the chain, by their id: in seconds. */
  const older = new Map<Hex, number>()
  backend('social-calls.json', async () => {
    const engine = await evm('monad').engine()
    const inscriptions = contractAt(engine, INSCRIPTIONS, abi)
    const [ids, records] = await inscriptions.read<[Hex[], Inscription[]]>('page', [0n, 1000n])
    const calls = await Promise.all(
      records.map(async (record, at) => {
        const id = ids[at] as Hex
        if (record.kind !== CALL) return []
        const picked = await pickOf(engine, record)
        // A block can't be older than its chain, so the age is subtracted here: an entry of 950400
        // moves the call back by 11 days.
        const time = Number(record.timestamp) - (older.get(id) ?? 0)
        return picked
          ? [{ ...factsOf(id, record), ...picked, at: time, ...priced(market, picked.token, time) }]
          : []
      }),
    )
    return Response.json({
      v: 1,
      updatedAt: Math.floor(market.now() / 1000),
      calls: calls.flat().toReversed(),
    })
  })
  return { older }
}

const factsOf = (id: Hex, { author, ref, blockNumber, retracted }: Inscription) => ({
  id,
  author: author.toLowerCase(),
  ref,
  block: Number(blockNumber),
  retracted,
})

/** The token and the note, from the input of the transaction that wrote them. */
async function pickOf(engine: Engine, { author, blockNumber }: Inscription) {
  // With `true` the node gives whole transactions. With `false` there would be hashes only, and no
  // input to decode.
  const { transactions } = await engine.ask<{ transactions: { from: Address; to: Address; input: Hex }[] }>(
    'eth_getBlockByNumber',
    [`0x${blockNumber.toString(16)}`, true],
  )
  // The node's `from` is compared as it stands and only the author is lowered. A transaction that
  // creates a contract has no `to`, hence the `?.`.
  const written = transactions.find(
    ({ from, to }) => from === author.toLowerCase() && to?.toLowerCase() === INSCRIPTIONS.toLowerCase(),
  )
  if (!written) return undefined
  const { args = [] } = decodeFunctionData({ abi, data: written.input })
  // After `0x` is cut off, bytes 4 to 7 hold the manifest's length and the manifest starts at byte
  // 8. A length of 200 makes it bytes 8 to 207. `inscribeAs` writes this layout.
  const blob = Buffer.from(String(args[2]).slice(2), 'hex')
  const manifest = JSON.parse(blob.subarray(8, 8 + blob.readUInt32BE(4)).toString()) as { text: string }
  // The text of a call is JSON within the manifest's JSON, so it takes a second parse.
  const { token, note } = JSON.parse(manifest.text) as { token: Hex; note: string }
  return { token, note }
}

function priced(market: Market, token: Hex, at: number) {
  // `token` isn't lowered here, so it has to be inscribed in lower case to be found.
  const symbol = TOKENS['monad']?.find(({ address }) => address.toLowerCase() === token)?.symbol
  // An unknown symbol and a missing price both become 0, which counts as unpriced below.
  const usd = (time: number) => (symbol && market.usd(symbol, time)) || 0
  const entry = usd(at * 1000)
  if (entry === 0) return { state: 'unpriced', why: 'no pool' }
  const now = market.now()
  // `at` is in seconds and the market's time in milliseconds. A pick 2.5 hours old gives three
  // samples, at 0, 1 and 2 hours, and the present price joins them in `best`.
  const hours = Array.from({ length: Math.ceil((now - at * 1000) / HOUR) }, (_, hour) =>
    usd(at * 1000 + hour * HOUR),
  )
  return { state: 'priced', entry, now: usd(now), best: Math.max(entry, usd(now), ...hours) }
}
