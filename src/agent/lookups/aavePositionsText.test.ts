import 'fake-indexeddb/auto'

import { expect, test } from 'vitest'

import { borrowAave, supplyAave } from '#defi/lending/markets/aave/aaveActions.ts'
import { getAaveReserves } from '#defi/lending/markets/aave/aaveReads.ts'
import { found, lendingWorld } from '#defi/lending/markets/testing/testLender.ts'
import { orThrow } from '#lib/outcome.ts'

import { aavePositionsText } from './aavePositionsText.ts'

const { world, someoneWith } = await lendingWorld('aave')

test('the agent is told the loan, and never that an unread balance is nothing', async () => {
  const { lender, address, client } = await someoneWith({ WETH: '1' })
  const reserves = await getAaveReserves(client)
  const reserveOf = (symbol: string) => found(reserves.find((one) => one.symbol === symbol))
  const [USDC, WETH] = [reserveOf('USDC'), reserveOf('WETH')]
  const told = () => aavePositionsText(address, client)
  expect(await told()).toBe('Aave v3 (Monad): nothing supplied or borrowed.')
  orThrow(await supplyAave(lender, WETH, '1'))
  orThrow(await borrowAave(lender, USDC, '1100'))
  expect(await told()).toMatch(
    /^.*health factor 2\.18 .*\n- USDC: supplied 0 .*borrowed 1,?100\b.*\n- WETH: supplied 1 \(\$3,?000.*$/,
  )

  const { ask } = await world.evm('monad')
  await ask('anvil_setCode', [USDC.asset, '0x'])
  expect(await told()).toMatch(/borrowed 1,?100\b.*Some balances could not be read/s)
}, 60_000)
