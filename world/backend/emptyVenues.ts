import type { Ground } from '#world/ground.ts'

const NOTHING: Readonly<Record<string, unknown>> = {
  userAbstraction: 'default',
  spotClearinghouseState: { balances: [] },
  clearinghouseState: { assetPositions: [], marginSummary: { accountValue: '0' }, withdrawable: '0' },
}

/** What home asks about an account that has paid before. The venues' own features answer first. */
export function emptyVenues({ backend, service }: Ground): void {
  backend('earn', ({ path, method }) =>
    path === '/strategies' && method === 'GET' ? Response.json({ strategies: [] }) : undefined,
  )
  service('pendle', ({ path }) => (path.endsWith('/markets') ? Response.json({ results: [] }) : undefined))
  service('peer', ({ path }) =>
    path === '/v1/graphql' ? Response.json({ data: { Deposit: [], DepositFundActivity: [] } }) : undefined,
  )
  service('hyperliquid', ({ path, body }) => {
    const answer = path === '/info' ? NOTHING[(JSON.parse(body) as { type: string }).type] : undefined
    return answer === undefined ? undefined : Response.json(answer)
  })
}
