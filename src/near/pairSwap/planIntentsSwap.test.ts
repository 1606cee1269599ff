import { afterEach, expect, test, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'

import { planIntentsSwap } from './planIntentsSwap.ts'

afterEach(() => void vi.unstubAllGlobals())

const token = (chainId: string, symbol: string, address = 'native') => ({
  chainId,
  symbol,
  address,
  decimals: 6,
})
const NEAR = token('near', 'NEAR')

test.each([
  [token('monad', 'COMET', '0x31'), NEAR, 'doesn’t take COMET on Monad. On Monad it has: MON, USDC, USDT0'],
  [NEAR, token('celo', 'CELO'), 'doesn’t deliver CELO on Celo. It doesn’t reach Celo.'],
  [token('bitcoin', 'BTC'), NEAR, 'To swap BTC from Bitcoin, open NEAR Intents.'],
  [token('near', 'USDT', 'usdt.tether-token.near'), token('base', 'ETH'), 'only the network’s own coin'],
  [token('base', 'ETH'), NEAR, 'sees no ETH'],
  [NEAR, token('quantus', 'QTC'), 'no Quantus address to receive at'],
])('%j for %j is refused', async (from, to, why) => {
  const { world, account } = await phraseWallet({ with: ['intents'] })
  vi.stubGlobal('fetch', world.fetch)
  const request = {
    account: { ...account, quantusAddress: '' },
    from,
    to,
    amount: '5',
    slippageBps: 50,
    rows: [],
  }
  await expect(planIntentsSwap(request, new AbortController().signal)).rejects.toThrow(why)
})
