import { erc20Abi } from 'viem'
import { expect, test, vi } from 'vitest'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { firstNodeLies } from '#chains/testing/withLiar.ts'
import { readAsset } from '#defi/lending/markets/lendReads.ts'
import { poolTokenInfo } from '#defi/liquidity/poolTokens.ts'
import { readToken } from '#security/smartAccount/screens/recovery.ts'
import { monadToken } from '#world/lending/priceBoard.ts'
import { createWorld } from '#world/world.ts'

test('one node can’t make a typed amount a larger one, whether it is lent, pooled or rescued', async () => {
  const world = await createWorld()
  vi.stubGlobal('fetch', world.fetch)
  const chain = activeChain('monad')
  firstNodeLies(chain, { abi: erc20Abi, functionName: 'decimals', say: () => 12 })
  const address = (symbol: string) => monadToken(symbol).address
  const lent = (symbol: string) => readAsset(evmClient(chain), address(symbol))
  expect(await lent('USDC')).toMatchObject({ symbol: 'USDC', decimals: 6 })
  expect(await lent('WETH')).toMatchObject({ symbol: 'WETH', decimals: 18 })
  expect(await poolTokenInfo(chain, address('WBTC'))).toMatchObject({ symbol: 'WBTC', decimals: 8 })
  expect(await readToken(someone(), address('WBTC'))).toMatchObject({ symbol: 'WBTC', decimals: 8 })
  world.close()
})
