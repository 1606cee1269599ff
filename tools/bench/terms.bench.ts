import 'fake-indexeddb/auto'

import { encodeFunctionData } from 'viem'

import { agreed } from '#chains/agreed.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { testWallet } from '#chains/testing/testWallet.ts'
import { pause } from '#lib/pause.ts'
import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import { createWorld } from '#world/world.ts'

import { ratio } from './ratio.ts'

const DISTANCE_MS = 150
const SHOP = '0x000000000000000000000000000000000000500b'
const TURNS = 5

/** What it costs to hold a call to its terms, and to have nodes agree on a name. */
export async function bench() {
  const world = await createWorld()
  const reach = fetch
  // The world reaches its own engines through the real fetch.
  globalThis.fetch = async (asked, init) => {
    const { url } = new Request(asked as string)
    if (!url.startsWith('http://world/')) return reach(asked, init)
    const [answer] = await Promise.all([world.fetch(url, init), pause(DISTANCE_MS)])
    return answer
  }
  await place(await world.evm('base'), SHOP, contract('OddShop'))
  const wallet = await testWallet({ world, origin: 'http://world' }, { endpoints: 2 })
  const data = encodeFunctionData({ abi: contract('OddShop').abi, functionName: 'withChange', args: [100n] })
  const terms = {
    gives: [{ token: 'native', atMost: 1000n }],
    gets: [{ token: SHOP, to: wallet.address, atLeast: 100n }],
  }

  /** Up to the signature, which is never given. */
  const untilSigned = async (options: object) => {
    const start = performance.now()
    let tookMs = Infinity
    const signEvmTransaction = () => {
      tookMs = performance.now() - start
      return Promise.reject(new Error('enough'))
    }
    const call = { to: SHOP, value: 1000n, data } as const
    const outcome = await sendCall({ ...wallet, ...options, call, keyring: { signEvmTransaction } })
    if (tookMs === Infinity) throw outcome
    return tookMs
  }
  const best = { plain: Infinity, held: Infinity }
  for (let turn = 0; turn < TURNS; turn++) {
    best.plain = Math.min(best.plain, await untilSigned({}))
    best.held = Math.min(best.held, await untilSigned({ terms }))
  }
  globalThis.fetch = reach
  world.close()

  const nodes = [1, 2, 3, Infinity]
  const read = (node: number) => (node === Infinity ? new Promise<never>(() => {}) : pause(node * 100))
  return {
    'round trips that terms add before the signature (at most 2)': (best.held - best.plain) / DISTANCE_MS,
    'a fact that nodes agree on against the second-fastest of them, one being silent (at most 1.1)':
      await ratio(
        () => agreed({ rpcs: nodes.map(String) }, (_, node) => read(Number(node)).then(() => 'mira')),
        () => read(2),
        5,
      ),
  }
}
