import { maxUint256 } from 'viem'
import { expect, test } from 'vitest'

import { allowanceOf, allowEarlier, LIFI_ON_MONAD, PERMIT2 } from '#guard/testing/allowances.ts'
import { FAULTS } from '#world/faults.ts'

import { passTime } from './passTime.ts'
import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'

test('a person revokes approvals: one is refused, one confirms late, none is sent twice', async () => {
  const { page, world, account } = await visitHome({
    settings: POWER,
    holds: ({ evmAddress }) => [['monad', evmAddress, '600', 'USDC']],
    before: async ({ world: before, page: tab, account: { evmAddress: owner } }) => {
      await tab.clock.install()
      await before.fund('monad', owner, '10')
      await before.fund('base', owner, '1')
      await allowEarlier(before, { network: 'monad', owner, spender: LIFI_ON_MONAD }, maxUint256)
      await allowEarlier(before, { network: 'monad', owner, spender: PERMIT2 }, 40_000_000n)
      await allowEarlier(before, { network: 'base', owner, spender: PERMIT2 }, maxUint256)
    },
  })
  const owner = account.evmAddress
  await page.getByRole('button', { name: 'Settings' }).first().click()
  await page.getByRole('button', { name: 'Who may spend your coins' }).click()
  const rows = page.getByRole('group', { name: /^USDC · / })
  await expect
    .poll(() => rows.allInnerTexts())
    .toEqual([
      expect.stringMatching(/High risk[^]*LI\.FI Diamond · Unlimited · \$600/),
      expect.stringMatching(/Permit2 · Limited · \$40/),
      expect.stringMatching(/Base[^]*Unused/),
    ])
  await page.getByText('$640').waitFor()
  await photograph(page, 'approvals')

  const unused = page.getByRole('button', { name: 'Revoke 1 unused approval' })
  const mends = ['base', 'rpc/base'].map((nodes) =>
    world.fault(nodes, { ...FAULTS.noFunds, times: Infinity }),
  )
  await unused.click()
  await page.getByRole('alert').waitFor()
  for (const mend of mends) mend()
  await unused.click()
  await expect.poll(() => rows.count()).toBe(2)
  expect(await allowanceOf(world, { network: 'base', owner, spender: PERMIT2 })).toBe(0n)

  await world.mining('monad', false)
  const revoke = rows.first().getByRole('button')
  await revoke.dblclick()
  await passTime(page, 'It may still go through')
  await expect.poll(() => revoke.isDisabled()).toBe(true)
  await photograph(page, 'approvals-unsure')
  await world.mining('monad', true)
  await world.mine('monad')
  await expect.poll(() => rows.count()).toBe(1)
  expect(await allowanceOf(world, { network: 'monad', owner, spender: LIFI_ON_MONAD })).toBe(0n)
  // Two approvals and one revoke.
  expect(await (await world.evm('monad')).ask('eth_getTransactionCount', [owner, 'pending'])).toBe('0x3')
})
