import { expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { UserError } from '#lib/UserError.ts'

import { executeMoneroSend, type MoneroPriority, prepareMoneroSend } from './moneroSend.ts'

const keyring = await fakeKeyring()
const [account] = (await keyring.state()).accounts as [WalletAccount]

test.each<[string, MoneroPriority, boolean, string | undefined]>([
  ['0.5', 3, false, undefined],
  ['0.5', 4, false, 'fee-share'],
  ['0.5', 4, true, 'fee-share'],
  ['1.1', 4, false, undefined],
])('%s XMR at speed %i (all of it: %s) ends with %s', (amountText, priority, sendMax, refusal) => {
  const prepare = () =>
    prepareMoneroSend({
      account,
      keyring,
      to: account.moneroAddress,
      amountText,
      sendMax,
      spendableRaw: 500_000_000_000n,
      priority,
      servers: { lws: '' },
    })
  expect(refusalOf(prepare)).toBe(refusal)
})

test.each([
  [undefined, { is: 'unsent', error: { code: 'dearer' } }],
  [0.00042, { is: 'unsure' }],
])('a fee above the one in the review is not paid before it was shown (%s)', async (knownFee, end) => {
  const relayMonero = vi.fn<() => Promise<void>>(() => Promise.resolve())
  const built = { txHash: 'ab', feeXmr: '0.0004', totalSentXmr: '0.5004', txKey: '' }
  const getMoneroViewCredentials = () => keyring.getMoneroViewCredentials(account.id)
  const signing = { getMoneroViewCredentials, signMonero: () => Promise.resolve(built), relayMonero }
  const payer = { account, keyring: { ...keyring, ...signing } }
  const plan = prepareMoneroSend({
    ...payer,
    to: account.moneroAddress,
    amountText: '0.5',
    spendableRaw: 0n,
    priority: 2,
    servers: { lws: 'https://lws.test' },
    knownFee,
    fetch: () => Promise.reject(new Error('offline')),
  })
  expect(await executeMoneroSend(plan, { timeoutMs: 0 })).toMatchObject(end)
  expect(relayMonero).toHaveBeenCalledTimes(knownFee ? 1 : 0)
})

function refusalOf(work: () => unknown): string | undefined {
  try {
    work()
    return undefined
  } catch (error) {
    return (error as UserError).code
  }
}
