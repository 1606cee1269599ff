import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'

import { addPayment } from '#chains/payments.ts'
import { keepStoreInMemory } from '#chains/testing/keepStoreInMemory.ts'
import type { PqbtcSpendRequest } from '#core/pq/bitcoin/vaultRecords.ts'

import type { Vault } from './useVault.ts'
import { useVaultSpend } from './useVaultSpend.ts'

const FRIEND = 'bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4'

/** A vault with one coin, whose key ring plans whatever it is asked for. */
function vaultOf(accountId: string): Vault {
  const coin = { txid: '1'.repeat(64), vout: 0, value: 5_000_000, confirmed: true, needsRescue: false }
  const key = {
    network: 'mainnet',
    level: 'fast2',
    index: 0,
    keyId: 'k',
    address: 'bc1qown',
    state: 'funded',
  }
  const plan = async ({ to, amount, ...rest }: PqbtcSpendRequest) => ({
    ...rest,
    keyId: 'k',
    planId: 'p',
    outputs: [{ role: 'pay', address: to, value: amount, script: '' }],
  })
  return {
    account: { id: accountId },
    network: 'mainnet',
    view: {
      network: 'mainnet',
      keys: [{ ...key, coins: [coin] }],
      next: { fast2: 1 },
      scannedAt: Date.now() / 1000,
    },
    handle: { plan, lock: async () => key, cancelPlan: async () => undefined },
    source: { txHex: async () => '' },
    readHeld: async () => new Set(),
    readShown: async () => new Set(),
    refresh: () => undefined,
    note: () => undefined,
    suggestedRate: 2,
  } as unknown as Vault
}

test('what was just paid from the ordinary address, or from another coin of the vault, takes a tick', async () => {
  keepStoreInMemory()
  vi.stubGlobal('fetch', async () => new Response('', { status: 503 }))
  onTestFinished(() => void vi.unstubAllGlobals())
  const coin = { address: 'native', symbol: 'BTC' }
  const paid = { network: 'bitcoin', accountId: 'mine', payer: 'mine', to: FRIEND, coin, amount: 0.01 }
  await addPayment({ ...paid, id: 'bitcoin:2', hash: '2'.repeat(64), at: Date.now() })
  const { result } = renderHook(() => useVaultSpend(vaultOf('mine'), undefined))
  const missing = async (amount: string) => {
    act(() => result.current.change({ to: FRIEND, amount }))
    act(() => result.current.flow.ask())
    await waitFor(() => expect(result.current.flow.now.at).toBe('reviewing'))
    const why = result.current.flow.asks?.missing
    act(() => result.current.flow.back())
    return why
  }
  expect(await missing('0.01')).toMatch(/earlier payment/)
  expect(await missing('0.02')).toBeUndefined()
})

test('while the explorers don’t tell Bitcoin’s fees, none is guessed', () => {
  const vault = { ...vaultOf('mine'), suggestedRate: undefined }
  const { result } = renderHook(() => useVaultSpend(vault, undefined))
  act(() => result.current.change({ to: FRIEND, amount: '0.01' }))
  expect(result.current.read?.problem).toBe('noFeeRate')
  act(() => result.current.change({ feeRate: '40' }))
  expect(result.current.read).toMatchObject({ problem: undefined, form: { feeRate: 40 } })
})
