import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { UserError } from '#lib/UserError.ts'

import { type MoneroPriority, prepareMoneroSend } from './moneroSend.ts'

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

function refusalOf(work: () => unknown): string | undefined {
  try {
    work()
    return undefined
  } catch (error) {
    return (error as UserError).code
  }
}
