import { DEX, pTON } from '@ston-fi/sdk'
import { Address, type ContractProvider, openContract } from '@ton/core'
import { expect, test } from 'vitest'

import { bytesToHex } from '#lib/encoding/hex.ts'

import { nativeSwapSpendable } from './nativePairs.ts'
import { planNativeSwapFee } from './planNativeSwapFee.ts'
import { addressCell, addressIn, STON_FI_GAS, stonFiSwapBody } from './stonFiMessage.ts'

const { CPI, WCPI, Stable } = DEX.v2_2.Router

test.each(Object.entries({ CPI, WCPI, Stable }))(
  'STON.fi’s own client builds the same TON message for a %s router',
  async (_, Router) => {
    const [owner, router, askWallet, offerWallet] = ['0a', '57', '01', 'f3'].map(
      (byte) => `0:${byte.repeat(32)}`,
    ) as [string, string, string, string]
    const provider = { open: (contract) => openContract(contract, () => provider) } as ContractProvider
    const theirs = await Router.create(router).getSwapTonToJettonTxParams(provider, {
      userWalletAddress: owner,
      proxyTon: pTON.v2_1.create(router),
      offerAmount: 4_980_000_000n,
      askJettonAddress: router,
      askJettonWalletAddress: askWallet,
      offerJettonWalletAddress: offerWallet,
      minAskAmount: 9_535_000n,
      deadline: 1_800_000_900,
    })
    const ours = stonFiSwapBody({
      owner,
      offerNano: 4_980_000_000n,
      askWallet: addressCell(askWallet),
      minAskRaw: 9_535_000n,
      deadlineSecs: 1_800_000_900,
    })
    expect(bytesToHex(ours.hash)).toBe(theirs.body?.hash().toString('hex'))
    expect(4_980_000_000n + STON_FI_GAS).toBeGreaterThanOrEqual(theirs.value)
    expect(addressIn(addressCell(Address.parse(askWallet).toString()))).toBe(askWallet)
  },
)

test.each([
  [1_000_000n, 'fee-wallet', 40, { plan: { feeRaw: 4000n, swapRaw: 996_000n } }],
  [249n, 'fee-wallet', 40, { reason: 'tooSmall' }],
  [1_000_000n, ' ', 40, { reason: 'noRecipient' }],
  [1_000_000n, 'fee-wallet', 41, { reason: 'unsupported' }],
])('the fee on %s for "%s" at %s bps', (input, tron, bps, expected) => {
  expect(planNativeSwapFee('tron', input, { tron }, bps)).toMatchObject(expected)
})

test('the network’s reserve can’t be swapped', () => {
  expect([nativeSwapSpendable('ton', 300_000_000n), nativeSwapSpendable('tron', 32_500_000n)]).toEqual([
    0n,
    500_000n,
  ])
})
