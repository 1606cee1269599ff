/*
 * Serves a savings service over HTTP: its settings, its vaults, and strategies that a wallet
 * creates with a signed message. Creating one checks the signature against the request's terms
 * before the strategy is stored. The later routes first catch up with the vaults' logs, so that
 * lists and prepared transactions rest on what has happened on chain.
 */
import { createHash } from 'node:crypto'

import { verifyMessage, type Address, type Hex } from 'viem'
import { parseSiweMessage } from 'viem/siwe'

import type { Ground } from '#world/ground.ts'
import type { Service } from '#world/service.ts'

import { createStrategies, type Strategy } from './strategies.ts'
import { VAULTS } from './vaults.ts'

const CONFIG = {
  chains: [
    { chainId: 1, minStrategyUsdc: 5_000 },
    { chainId: 143, minStrategyUsdc: 50 },
    { chainId: 8453, minStrategyUsdc: 100 },
  ],
}

type Terms = Omit<Strategy, 'id' | 'wallet' | 'positions'>
type Siwe = { message: string; signature: Hex }

const refusal = (status: number, error: string) => Response.json({ error }, { status })

export function earnService(ground: Ground): Service {
  const strategies = createStrategies(ground)
  const usedNonces = new Set<string>()

  async function signerOf(terms: Terms, siwe: Siwe): Promise<Address | undefined> {
    const { address, domain, nonce = '', resources = [] } = parseSiweMessage(siwe.message)
    // Sorting the keys makes the hash independent of their order in the request: {b, a} and {a, b}
    // are both hashed as {a, b}.
    const hash = createHash('sha256')
      .update(JSON.stringify(terms, Object.keys(terms).sort()))
      .digest('hex')
    // The signed message must name exactly these two resources in this order, which ties it to
    // these terms and this route.
    const isBound = resources.join() === `sha256:${hash},path:/strategies`
    if (!address || domain !== 'earn.example' || !isBound || usedNonces.has(nonce)) return undefined
    // Marked before the await, so a second request with the same nonce is refused while the first
    // is still being verified.
    usedNonces.add(nonce)
    return (await verifyMessage({ address, ...siwe })) ? address : undefined
  }

  return async ({ method, path, query, body }) => {
    if (path === '/config') return Response.json(CONFIG)
    if (path === '/vaults' || path === '/vaults/rankings') {
      // “1,143” selects both chains; without the parameter the list is empty.
      const chains = query.get('chains')?.split(',').map(Number) ?? []
      return Response.json({ vaults: VAULTS.filter(({ chainId }) => chains.includes(chainId)) })
    }
    if (path === '/strategies' && method === 'POST') {
      // What remains without siwe is what the signature has to cover.
      const { siwe, ...terms } = JSON.parse(body) as Terms & { siwe: Siwe }
      const wallet = await signerOf(terms, siwe)
      if (!wallet) return refusal(401, 'The signature does not match the request')
      return Response.json({ strategy: await strategies.describe(strategies.add({ ...terms, wallet })) })
    }
    await strategies.catchUp()
    if (path === '/strategies') {
      const own = strategies.of(query.get('wallet') ?? '')
      return Response.json({ strategies: await Promise.all(own.map((one) => strategies.describe(one))) })
    }
    const [, id = '', kind] = /^\/strategies\/([^/]+)\/calldata\/(deposit|withdraw)$/.exec(path) ?? []
    if (!kind) return undefined
    const strategy = strategies.find(id)
    if (!strategy) return refusal(404, 'No such strategy')
    if (kind === 'withdraw') return Response.json(strategies.withdraw(strategy))
    // Must run before positions is looked at, since the first call fills it. Still empty
    // afterwards means that no chosen network holds the whole sum.
    const calldata = await strategies.deposit(strategy)
    return strategy.positions.length > 0
      ? Response.json(calldata)
      : refusal(400, 'The wallet does not hold that much USDC on any one network')
  }
}
