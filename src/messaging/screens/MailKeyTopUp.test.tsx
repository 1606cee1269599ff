import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { encodeAbiParameters, numberToHex, parseAbiParameters, parseEther } from 'viem'
import { afterEach, expect, test, vi } from 'vitest'

import { PanelsContext } from '#app/navigation/usePanels.ts'
import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { MailKeyTopUp } from './MailKeyTopUp.tsx'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

const account = { id: 'a', evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F' } as WalletAccount

/** The balance is read through Multicall3. */
const BALANCES = parseAbiParameters('(bool success, bytes returnData)[]')

function show(balance: string, needWei: bigint, code = '0x') {
  const returnData = numberToHex(parseEther(balance), { size: 32 })
  const result = encodeAbiParameters(BALANCES, [[{ success: true, returnData }]])
  vi.stubGlobal('fetch', async (_: unknown, { body }: { body: string }) => {
    const { id, method } = JSON.parse(body) as { id: number; method: string }
    return Response.json({ jsonrpc: '2.0', id, result: method === 'eth_getCode' ? code : result })
  })
  const [open, onFunded] = [vi.fn<() => void>(), vi.fn<() => void>()]
  render(
    <PanelsContext value={{ open, has: () => true, close: () => undefined }}>
      <MailKeyTopUp account={account} onFunded={onFunded} needWei={needWei} />
    </PanelsContext>,
  )
  return { open, onFunded }
}

test('an account without MON is shown the way to get some', async () => {
  const { open } = show('0', 0n)
  await screen.findByText(/^0 MON can leave/)
  fireEvent.click(screen.getByRole('button', { name: 'Receive' }))
  expect(open).toHaveBeenCalledWith('receive', { initialChain: 'monad' })
})

test('after a payment at ZELVAR’s cost an account hears why its MON can’t leave', async () => {
  show('5', 0n, `0xef0100${'11'.repeat(20)}`)
  expect(await screen.findByText(/Monad makes such an account keep 10 MON/)).toBeTruthy()
})

test('the smallest top-up is enough for what it is asked for', async () => {
  show('0.1', parseEther('0.055'))
  await screen.findByRole('button', { name: 'Add 0.2 MON' })
  screen.getByText(/can’t be moved back/)
  expect(screen.queryByRole('button', { name: 'Add 0.05 MON' })).toBeNull()
  await screen.findByText(/^0.1 MON can leave/)
})

test('after a refused top-up the balance is read again: an earlier one may have landed', async () => {
  const { onFunded } = show('9', 0n)
  await confirmReview('Add 0.05 MON')
  await vi.waitFor(() => expect(onFunded).toHaveBeenCalledOnce())
})
