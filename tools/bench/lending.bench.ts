import { type EvmClient, evmClientOver } from '#chains/evm/evmClient.ts'
import { MORPHO_VAULTS } from '#config/deployment/lending.ts'
import { readAaveAccount } from '#defi/lending/markets/aave/aaveReads.ts'
import { readCurvance } from '#defi/lending/markets/curvance/readCurvanceUser.ts'
import { readEuler } from '#defi/lending/markets/euler/readEulerAccount.ts'
import { lendChain } from '#defi/lending/markets/lendChain.ts'
import { readMorphoVaults } from '#defi/lending/markets/morpho/morphoReads.ts'
import { pause } from '#lib/pause.ts'
import { createWorld } from '#world/world.ts'

import { ratio } from './ratio.ts'

const OWNER = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const DISTANCE_MS = 150
/** On both screens: the list of markets, what each names, and the account's balances there. */
const ROUNDS = 3

export const bench = async () => {
  const world = await createWorld({ with: ['aave', 'morphoVaults', 'euler', 'curvance'] })
  const answers = new Map<string, string>()
  let sent: (() => Promise<Response>)[] = []

  /** The local world, far away. It computes each answer once, so that its own time doesn't count. */
  const distant: typeof fetch = async (_, init) => {
    const body = init?.body as string
    const again = { method: 'POST', body }
    const key = body.replace(/"id":\d+/, '')
    const url = body.includes('jsonrpc') ? 'http://world/x/monad-1' : 'http://world/x/morpho/graphql'
    sent.push(() => distant(url, again))
    const answer = answers.get(key) ?? (await (await world.fetch(url, again)).text())
    answers.set(key, answer)
    await pause(DISTANCE_MS)
    return new Response(answer, { headers: { 'content-type': 'application/json' } })
  }
  const client: EvmClient = evmClientOver(lendChain(), distant)
  // Decimals are asked of each node by itself.
  const { fetch } = globalThis
  globalThis.fetch = distant

  const against = async (load: () => Promise<unknown>) => {
    await load()
    sent = []
    await load()
    const reads = [...sent]
    const bare = async () => {
      for (let round = 0; round < ROUNDS; round++)
        await Promise.all(
          reads.filter((_, at) => at % ROUNDS === round).map(async (read) => (await read()).json()),
        )
    }
    return ratio(load, bare, 5)
  }
  const ratios = {
    'load Aave and the Morpho vaults against the same reads made bare (at most 1.3)': await against(() =>
      Promise.all([readAaveAccount(OWNER, client), readMorphoVaults(OWNER, MORPHO_VAULTS, client, distant)]),
    ),
    'load Euler and Curvance against the same reads made bare (at most 1.3)': await against(() =>
      Promise.all([readEuler(OWNER, [], client), readCurvance(OWNER, client)]),
    ),
  }
  globalThis.fetch = fetch
  world.close()
  return ratios
}
