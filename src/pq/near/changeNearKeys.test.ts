import 'fake-indexeddb/auto'

import { expect, test } from 'vitest'

import { type NearPayer, nearKeyStatus } from '#chains/near/nearKeys.ts'
import { executeNearSend, prepareNearSend } from '#chains/near/nearSend.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { FIRST_NONCE } from '#world/coins/near/ledger.ts'
import { FAULTS } from '#world/faults.ts'

import { changeNearKeys, type NearKeyTask, planNearKeyChange } from './changeNearKeys.ts'
import { classicKeyOnIntents } from './classicKeyOnIntents.ts'

async function nearAccount() {
  const { world, account, friend, payer } = await phraseWallet({ with: ['nearDefi'] })
  await world.fund('near', account.nearAddress, '5')
  const change = async (task: NearKeyTask, signer: NearPayer = payer) =>
    changeNearKeys(signer, await planNearKeyChange(payer, task))
  const pay = async () =>
    (await executeNearSend(await prepareNearSend({ ...payer, to: friend.nearAddress, amountText: '0.2' }))).is
  const now = async () => [(await nearKeyStatus(payer)).mode, await classicKeyOnIntents(payer)]
  return { world, account, payer, change, pay, now }
}

test('an account obeys only its post-quantum key, at NEAR Intents too, and the ordinary one again on request', async () => {
  const { change, pay, now } = await nearAccount()
  expect(await now()).toEqual(['classic', true])
  expect(await change('safe')).toMatchObject({ is: 'done', otherFullAccess: 0, intents: undefined })
  expect(await now()).toEqual(['quantum', false])
  expect(await pay()).toBe('done')
  expect(await change('back')).toMatchObject({ is: 'done' })
  expect(await now()).toEqual(['both', true])
  expect(await pay()).toBe('done')
})

test.each([
  ['before the first change', 1, 'unsent', 'classic'],
  ['between the two', 2, 'partial', 'both'],
  ['before NEAR Intents is told', 3, 'done', 'quantum'],
] as const)(
  'cut %s, the account has a key that works, and a fresh start finishes',
  async (_, at, ends, mode) => {
    const { payer, change, pay, now } = await nearAccount()
    const { keyring } = payer
    let signed = 0
    const dying = <Signs extends (...args: never[]) => unknown>(sign: Signs) =>
      ((...args) => (++signed === at ? Promise.reject(new Error('cut')) : sign(...args))) as Signs
    const cut = {
      nearPqPublicKey: keyring.nearPqPublicKey,
      signNearKeyChange: dying(keyring.signNearKeyChange),
      signNearTx: dying(keyring.signNearTx),
    }
    expect(await change('safe', { ...payer, keyring: cut })).toMatchObject({ is: ends })
    expect(await now()).toEqual([mode, true])
    expect(await pay()).toBe('done')
    expect(await change('safe')).toMatchObject({ is: 'done' })
    expect(await now()).toEqual(['quantum', false])
  },
)

test('a key change whose answer is lost is looked up, and the classic key stays while the new one isn’t listed', async () => {
  const { world, payer, change, now } = await nearAccount()
  world.fault('near', { ...FAULTS.sentThenDropped, on: 'broadcast_tx_commit' })
  const keys = { keys: [], block_height: 1, block_hash: '1' }
  let looks = 0
  const fetch: typeof payer.fetch = async (input, init) => {
    const body = typeof init?.body === 'string' ? init.body : ''
    // The list lags behind from the moment of the first change.
    if (body.includes('view_access_key_list') && looks++ > 0)
      return Response.json({ jsonrpc: '2.0', id: 1, result: keys })
    return payer.fetch(input, init)
  }
  const plan = await planNearKeyChange({ ...payer, fetch }, 'safe')
  expect(await changeNearKeys({ ...payer, fetch }, plan, { listedWithinMs: 100 })).toMatchObject({
    is: 'partial',
    canStartOver: true,
    error: { message: expect.stringContaining("hasn't shown up yet") as string },
  })
  expect(await now()).toEqual(['both', true])
  expect(await change('safe')).toMatchObject({ is: 'done' })
})

test('keys of others can be removed, the wallet’s own can’t, and it takes 0.01 NEAR', async () => {
  const { world, account, payer, change } = await nearAccount()
  const near = world.feature('nearDefi').near
  const stranger = 'ed25519:2yDKdBFVYvDPV3UiKTVHkSTEbgA8gKpBnqzDXQ3hgRzq'
  near.setKey(account.nearAddress, stranger, { nonce: FIRST_NONCE, permission: 'FullAccess' })
  expect(await change('safe')).toMatchObject({ is: 'done', otherFullAccess: 1 })
  const { own } = await nearKeyStatus(payer)
  for (const remove of [own.quantumHandleStr, own.classicStr, 'ed25519:nothing'])
    await expect(planNearKeyChange(payer, { remove })).rejects.toThrow("That key can't be removed from here.")
  expect(await change({ remove: stranger })).toMatchObject({ is: 'done', otherFullAccess: 0 })
  near.credit(account.nearAddress, 5n * 10n ** 21n - near.balance(account.nearAddress))
  await expect(planNearKeyChange(payer, 'back')).rejects.toThrow('0.01 NEAR')
})
