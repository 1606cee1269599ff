import { keccak256, parseEther, parseUnits, stringToBytes } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'

import { readBook } from './book.ts'
import { answer, type Question } from './indexer.ts'
import { ESCROW, FEEDS, ORCHESTRATOR, POLICY } from './places.ts'

/** Left alone, an order finds a buyer after this long, and is paid after as long again. */
const PACE_S = 300n
const HOLD_S = 6 * 3600

const hashOf = (text: string) => keccak256(stringToBytes(text))

/** Peer's off-ramp on Base for its real client: escrow, rate feeds, indexer, payee register, and buyers. */
export function setUp({ onEvm, evm, service, every, clock }: Ground) {
  onEvm('base', async (engine) => {
    await place(engine, ESCROW, contract('peer/PeerEscrow'), [FAUCET, ORCHESTRATOR])
    await place(engine, ORCHESTRATOR, contract('peer/PeerOrchestrator'), [ESCROW])
    await place(engine, POLICY, contract('peer/PeerPolicy'))
  })
  for (const [, usd, network, feed] of FEEDS)
    onEvm(network, (engine) => place(engine, feed, contract('peer/RateFeed'), [parseUnits(String(usd), 8)]))

  const base = () => evm('base').engine()
  const book = async () => readBook(await base())
  const nowS = () => Math.floor(clock.now() / 1000)
  const escrow = async (name: string, args: readonly unknown[]) =>
    (await base()).write('peer/PeerEscrow', ESCROW, name, args)

  /** A buyer commits to a part of an order, and has `holdS` to pay. */
  const commit = async (order: bigint, amount: bigint, holdS = HOLD_S) => {
    const deposit = (await book()).deposits.find(({ id }) => id === order)
    const [, usd = 1] = FEEDS.find(([code]) => hashOf(code) === deposit?.currency) ?? []
    await escrow('signal', [order, amount, deposit?.fixedRate || parseEther(String(1 / usd)), nowS() + holdS])
  }

  let hasSellers = false
  service('peer', async ({ path, body }) => {
    if (path === '/v1/graphql')
      return Response.json({ data: answer(JSON.parse(body) as Question, await book(), nowS()) })
    if (path === '/v2/makers/create') {
      hasSellers = true
      const { offchainId } = JSON.parse(body) as { offchainId: string }
      return Response.json({ success: true, responseObject: { hashedOnchainId: hashOf(offchainId) } })
    }
    return path === '/' || path === '' ? new Response('Peer’s own site would be here.') : undefined
  })

  every(10_000, async () => {
    if (!hasSellers) return
    const { deposits, intents } = await book()
    for (const { id, depositor, remaining, updatedAt } of deposits) {
      if (updatedAt + PACE_S > nowS()) continue
      const open = intents.find(({ depositId, status }) => depositId === id && status === 0)
      if (open) await escrow('settle', [open.hash, depositor])
      else if (remaining > 0n) await commit(id, remaining)
    }
  })

  return {
    book,
    commit,
    pausePolicy: async (paused: boolean) =>
      (await base()).write('peer/PeerPolicy', POLICY, 'pause', [paused]),
    isRestricted: async (order: bigint) =>
      (await base()).read<boolean>('peer/PeerPolicy', POLICY, 'restricted', [order]),
  }
}
