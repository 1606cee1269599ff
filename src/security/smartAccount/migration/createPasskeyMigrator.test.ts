import { expect, test, vi } from 'vitest'

import type { SignedAuthorization } from '#keyring/core/signRequests.ts'
import { PASSKEY_ACCOUNT_V1, PASSKEY_ACCOUNT_V2 } from '#security/smartAccount/passkeyDelegation.ts'

import { createPasskeyMigrator, type MigrationServices } from './createPasskeyMigrator.ts'

const ACCOUNT = { id: 'one', evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F' }
const codeOf = (contract: string) => `0xef0100${contract.slice(2).toUpperCase()}`
const down = () => Promise.reject(new Error('down'))

function movingNonces() {
  let count = 0
  return async () => ({ latest: ++count, pending: count })
}

function paymentInAnotherTab(): Partial<MigrationServices> {
  let count = 4
  return {
    nonces: async () => ({ latest: count, pending: count }),
    holdNonce: (_address, work) => {
      count = 5
      return work()
    },
  }
}

test.each<[string, Partial<MigrationServices>, string, string, number]>([
  ['all is well', {}, 'upgraded', 'done-this-session', 1],
  ['the relay does not migrate', { migrationEnabled: async () => false }, 'disabled', 'disabled', 0],
  [
    'it runs another contract',
    { readCode: async () => codeOf(ACCOUNT.evmAddress) },
    'not-v1',
    'done-this-session',
    0,
  ],
  ['its code cannot be read', { readCode: down }, 'busy', 'busy', 0],
  ['the person is busy', { userBusy: () => true }, 'busy', 'busy', 0],
  ['a transaction is in flight', { nonces: async () => ({ latest: 4, pending: 5 }) }, 'busy', 'busy', 0],
  ['the nonce moves while it is signed', { nonces: movingNonces() }, 'busy', 'busy', 0],
  ['another tab holds the nonce, and uses it', paymentInAnotherTab(), 'busy', 'upgraded', 1],
  ['signing fails', { signAuthorization: down }, 'failed', 'done-this-session', 0],
  [
    'the relay only says so',
    { readCode: async () => codeOf(PASSKEY_ACCOUNT_V1) },
    'failed',
    'done-this-session',
    1,
  ],
])('when %s', async (_, services, first, second, posts) => {
  const postDelegate = vi.fn<MigrationServices['postDelegate']>(async () => ({
    ok: true,
    failure: undefined,
  }))
  const notify = vi.fn<(text: string) => void>()
  const migrateAll = createPasskeyMigrator({
    migrationEnabled: async () => true,
    readCode: async () =>
      codeOf(postDelegate.mock.calls.length > 0 ? PASSKEY_ACCOUNT_V2 : PASSKEY_ACCOUNT_V1),
    nonces: async () => ({ latest: 4, pending: 4 }),
    holdNonce: (_address, work) => work(),
    signAuthorization: async () => ({}) as SignedAuthorization,
    userBusy: () => false,
    log: () => undefined,
    postDelegate,
    notify,
    ...services,
  })
  expect([await migrateAll([ACCOUNT]), await migrateAll([ACCOUNT])]).toEqual([[first], [second]])
  expect(postDelegate).toHaveBeenCalledTimes(posts)
  expect(notify.mock.calls).toEqual(
    [first, second].includes('upgraded') ? [['Account security upgraded']] : [],
  )
})
