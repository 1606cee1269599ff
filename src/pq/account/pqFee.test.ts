/*
 * Checks what a fee review promises for post-quantum account operations: its `most` caps the real
 * cost, the amount called sendable does go through, and the submitting transaction offers a fifth
 * above the examined fee. The tests quote a draft first, then send the same work with that quote
 * as `mostFee`. Quote and send must describe the same calls, so `payment` builds both from one
 * list.
 */
import 'fake-indexeddb/auto'

import { parseEther, parseGwei, toHex } from 'viem'
import { expect, test } from 'vitest'

import { activeChain } from '#chains/activeChain.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { someone } from '#chains/testing/testWallet.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { pqWorld } from '#pq/testing/pqWorld.ts'

import { examinePqOperation, quotePqOperation } from './examinePqOperation.ts'
import { loadPqAccount, type PqOwner } from './loadPqAccount.ts'
import { readPqFees } from './readPqFees.ts'
import { draftPqRotation, rotatePqHotKey } from './rotatePqHotKey.ts'
import { draftPqCalls, sendPqCalls } from './sendPqCalls.ts'
import type { PqRequest } from './submitPqUserOp.ts'

const { owner, world } = pqWorld()

/** What the person has at both addresses: a fee goes from one to the other before the network has it. */
async function wealth(me: PqOwner, net: PqNetwork) {
  const { balance, deposit } = await loadPqAccount(me, net)
  return balance + deposit + (await readTokenBalance(activeChain(net), me.account.evmAddress, 'native'))
}

function payment(value: bigint) {
  const calls = [{ to: someone(), value, data: '0x' }] as const
  return {
    draft: draftPqCalls(calls),
    send: (request: PqRequest) => sendPqCalls({ ...request, calls }),
    pays: value,
  }
}

test.each<[PqNetwork, string]>([
  ['monad', '900'],
  ['ethereum', '5'],
])(
  'on %s an operation costs at most what its review said, whatever the node asks later',
  async (net, dear) => {
    const me = await owner(0, { net })
    const rotation = { draft: draftPqRotation(me), send: rotatePqHotKey, pays: 0n }
    const one = parseEther('1')
    // The rotation goes last because its draft throws for an account that isn't deployed yet, and
    // a payment deploys it.
    for (const { draft, send, pays } of [payment(one), payment(one), rotation]) {
      const before = await wealth(me, net)
      const { most } = await quotePqOperation({ ...me, net }, draft)
      const request = { ...me, net, mostFee: most }
      const tip = toHex(parseGwei(dear))
      // The fault answers many times over, so a repeated read in this attempt gets the dear tip as
      // well. `finally` lifts it before the same request is sent again.
      const end = world().fault(net, { on: 'eth_maxPriorityFeePerGas', result: tip, times: 1000 })
      const refused = await send(request).finally(end)
      expect(refused).toMatchObject({
        is: 'unsent',
        error: { message: expect.stringContaining('risen') as string },
      })
      expect(await wealth(me, net)).toBe(before)

      expect(await send(request)).toMatchObject({ is: 'done' })
      // If 1 ether is paid out and 1.002 ether is gone from both addresses together, `lost` is the
      // 0.002 ether of fees. A rotation pays out nothing, so its whole difference is fee.
      const lost = before - pays - (await wealth(me, net))
      expect(lost).toBeLessThanOrEqual(most)
      // A review that named ten times the real cost or more would fail here.
      expect(lost).toBeGreaterThan(most / 10n)
    }
  },
)

test.each<PqNetwork>(['monad', 'ethereum'])(
  'on %s all that the form calls available can be sent, by a new account and by a used one',
  async (net) => {
    // The first pass deploys the account by paying from it, so the second finds it deployed.
    for (const isNew of [true, false]) {
      const me = await owner(1, { net })
      const state = await loadPqAccount(me, net)
      expect(state.deployed).toBe(!isNew)
      const { draft, send } = payment((await readPqFees(state)).sendable)
      const { most } = await quotePqOperation({ ...me, net }, draft)
      expect(await send({ ...me, net, mostFee: most })).toMatchObject({ is: 'done' })
    }
  },
)

test('all that a review promised is offered, so that a block which asks a fifth more takes it, too', async () => {
  const me = await owner(0, { net: 'ethereum' })
  const { draft, send } = payment(1n)
  const { maxFee } = await examinePqOperation(
    me.account.evmAddress as Hex,
    await loadPqAccount(me, 'ethereum'),
    { callGas: 60_000n, value: 1n },
  )
  const { most } = await quotePqOperation({ ...me, net: 'ethereum' }, draft)
  let offered = 0n
  // Notes the fee cap of the main account's transaction and then signs as usual. A transaction
  // without that field would leave 0.
  const signEvmTransaction: PqOwner['keyring']['signEvmTransaction'] = (id, transaction) => {
    offered = transaction.maxFeePerGas ?? 0n
    return me.keyring.signEvmTransaction(id, transaction)
  }
  const { pqAccountInfo, signPqUserOp } = me.keyring
  const keyring = { pqAccountInfo, signPqUserOp, signEvmTransaction }
  expect(await send({ ...me, keyring, net: 'ethereum', mostFee: most })).toMatchObject({ is: 'done' })
  // Multiplying first leaves the rounding to the end: a `maxFee` of 101 gives 1212 / 10 = 121.
  expect(offered).toBe((maxFee * 12n) / 10n)
})
