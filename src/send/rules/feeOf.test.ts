import 'fake-indexeddb/auto'

import { afterAll, expect, test, vi } from 'vitest'

import { Declined } from '#app/ui/flow/flow.ts'
import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { chainById } from '#core/chains/chains.ts'
import { isFeeDear } from '#core/chains/isFeeDear.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { Transfer } from '#send/adapters/transferAdapter.ts'
import { TRANSFER_ADAPTERS } from '#send/adapters/transferAdapters.ts'

import { feeOf } from './feeOf.ts'

const ME = '0x1111111111111111111111111111111111111111'
const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const MON = { chainId: 'monad', address: 'native', symbol: 'MON', decimals: 18 }
const USDC = {
  ...MON,
  address: '0x754704Bc059F8C67012fEd69BC8A327a5aafb603',
  symbol: 'USDC',
  decimals: 6,
}
const atPrice = (usd: number | null) => ({
  rows: [],
  settlementUsd: { MON: usd, SOL: null, ETH: null, BNB: null, USDT0: 1 as const },
})

const { world, origin } = await listeningWorld()
// Here the sponsor says that it is offline.
vi.stubGlobal('fetch', world.fetch)
afterAll(() => void vi.unstubAllGlobals())
await world.fund('monad', ME, '100')
await world.fund('monad', ME, '50', 'USDC')

test.each([
  ['10 MON', MON, 10n ** 19n, 20, 2],
  ['10 MON whose price nobody knows', MON, 10n ** 19n, null, null],
  ['20 USDC', USDC, 20_000_000n, 20, 2],
  ['20 of a coin without a price', USDC, 20_000_000n, null, 2],
])(
  'a node that asks for most of what somebody has is not believed: %s',
  async (_, token, raw, usd, price) => {
    const known = chainById('monad')
    if (!known) throw new Error('no Monad')
    const plan = async () => {
      const transfer = await TRANSFER_ADAPTERS.evm.plan({
        account: { evmAddress: ME } as WalletAccount,
        chain: { ...known, rpcs: [`${origin}/x/monad-1`] },
        token,
        to: MIRA,
        raw,
        balance: raw,
        all: false,
        usd,
      })
      if (transfer instanceof Declined) throw new Error(transfer.why)
      return transfer
    }
    const isDear = (transfer: Transfer) => {
      const fee = feeOf(transfer, atPrice(price))
      return fee !== undefined && isFeeDear(fee)
    }
    expect(isDear(await plan())).toBe(false)
    // 0.001 MON for each unit of gas
    const mend = world.fault('monad', { on: 'eth_maxPriorityFeePerGas', result: '0x38d7ea4c68000', times: 9 })
    const dear = await plan()
    mend()
    expect(dear.feeRaw).toBeGreaterThan(20n * 10n ** 18n)
    expect(isDear(dear)).toBe(true)
  },
)
