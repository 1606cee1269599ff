/*
 * Runs payments, a key change and a deposit withdrawal against the real contract code on a local
 * chain, and compares what the app works out with what the contracts answer. The payer helper
 * joins an owner with a fresh friend, so that what arrives there can be counted from zero. Some
 * tests change the chain directly through its engine, to bring about states that a payment alone
 * wouldn't.
 */
import 'fake-indexeddb/auto'

import { concatHex, decodeFunctionData, encodeFunctionData, parseEther, toHex } from 'viem'
import {
  entryPoint07Abi,
  entryPoint07Address,
  getUserOperationHash,
  toUserOperation,
  type UserOperation,
} from 'viem/account-abstraction'
import { expect, test } from 'vitest'

import { activeChain } from '#chains/activeChain.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { type PackedUserOp, userOpHashV07 } from '#core/chains/evm/userOperation.ts'
import { encodePqExecute, encodePqRotate, pqAccountAddress } from '#core/pq/pqAccount.ts'
import { PQ_NETWORKS, type PqNetwork } from '#core/pq/pqNetworks.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { pqWorld } from '#pq/testing/pqWorld.ts'
import { PQ_FACTORY } from '#world/pqAccounts/places.ts'
import { DELEGATOR } from '#world/sponsor/places.ts'

import { readPqFees } from './readPqFees.ts'
import { loadPqAccount, type PqAccountState, type PqOwner } from './loadPqAccount.ts'
import { pqTransferCall } from './pqTransferCall.ts'
import { rotatePqHotKey } from './rotatePqHotKey.ts'
import { type PqCallsRequest, sendPqCalls } from './sendPqCalls.ts'
import { withdrawPqGasDeposit } from './withdrawPqGasDeposit.ts'

const { owner, world } = pqWorld({ with: ['pqAccounts', 'sponsor'] })
const ONE = parseEther('1')

/** One of the phrase's accounts, and a friend to pay. */
async function payer(at: 0 | 1, net: PqNetwork = 'monad') {
  const me = await owner(at, { net })
  const friend = someone()
  const calls = [{ to: friend, value: ONE, data: '0x' }] as const
  return {
    ...me,
    friend,
    // What a test passes comes last, so it can replace the calls, or the account and key ring
    // together, as with the owner that withholding returns.
    pay: (more: Partial<PqCallsRequest> = {}) => sendPqCalls({ ...me, net, calls, ...more }),
    arrived: () => readTokenBalance(activeChain(net), friend, 'native'),
  }
}

/** A key ring that lets go of the operation, and signs no transaction for it. */
function withholding({ account, keyring }: PqOwner) {
  // An object, because it is handed out before there is any data: the signer fills it in later,
  // during the payment.
  const held: { data?: Hex } = {}
  // Keeps the call data before it throws. The operation inside is fully signed by then, but no
  // transaction leaves the device.
  const signEvmTransaction: PqOwner['keyring']['signEvmTransaction'] = async (_, { data }) => {
    if (data) held.data = data
    throw new Error('cut')
  }
  return {
    held,
    owner: {
      account,
      keyring: {
        pqAccountInfo: keyring.pqAccountInfo,
        signPqUserOp: keyring.signPqUserOp,
        signEvmTransaction,
      },
    },
  }
}

test.each<PqNetwork>(['monad', 'ethereum'])(
  'on %s the contracts agree about the address, the hash and the signature, and refuse any other operation',
  async (net) => {
    const { pay, friend, arrived, ...me } = await payer(0, net)
    const engine = await world().evm(net)
    const { root, hot0 } = await me.keyring.pqAccountInfo(me.account.id, 0, net)
    const keys = [root.pkSeed, root.pkRoot, hot0.pkSeed, hot0.pkRoot]
    const address = pqAccountAddress(root, hot0)
    expect(await engine.read('pq/PqAccountFactory', PQ_FACTORY, 'accountAddress', keys)).toBe(address)

    const { held, owner: cut } = withholding(me)
    expect(await pay(cut)).toMatchObject({ is: 'unsent', error: { message: 'cut' } })
    // The fallback has no function selector, so decoding fails here if nothing was held.
    const { args } = decodeFunctionData({ abi: entryPoint07Abi, data: held.data ?? '0x' })
    const [[op]] = args as unknown as [[PackedUserOp & { signature: Hex }]]
    const ask = async (data: Hex) =>
      engine.ask<Hex>('eth_call', [{ from: me.account.evmAddress, to: entryPoint07Address, data }, 'latest'])
    const { chainId } = PQ_NETWORKS[net]
    const hash = await ask(
      encodeFunctionData({ abi: entryPoint07Abi, functionName: 'getUserOpHash', args: [op as never] }),
    )
    // Three sides must give one hash: the entry point's own function, the app's and viem's.
    expect(userOpHashV07(op, chainId)).toBe(hash)
    const userOperation = toUserOperation(op as never) as UserOperation<'0.7'>
    expect(
      getUserOperationHash({
        chainId,
        userOperation,
        entryPointAddress: entryPoint07Address,
        entryPointVersion: '0.7',
      }),
    ).toBe(hash)

    // Goes through eth_call, which stores nothing. The same operation can therefore be tried once
    // for each change and still be unused afterwards.
    const submit = (changed: object) => {
      const ops = [{ ...op, ...changed }] as never
      const beneficiary = me.account.evmAddress as Hex
      return ask(
        encodeFunctionData({ abi: entryPoint07Abi, functionName: 'handleOps', args: [ops, beneficiary] }),
      )
    }
    const { signature } = op
    // Each entry spoils one part of a valid operation. In the signature, "0x" and the first byte
    // take 4 characters and the next six bytes take 12, which is why slice(16) keeps exactly what
    // follows them. oneBit flips the lowest bit of the last digit: "a" is 10, becomes 11 and is
    // written back as "b".
    const changes = {
      call: { callData: encodePqExecute([{ to: friend, value: 2n * ONE, data: '0x' }]) },
      rotation: { callData: encodePqRotate(root, 1) },
      role: { signature: signature.replace('0x00', '0x01') },
      thirdRole: { signature: signature.replace('0x00', '0x02') },
      forever: { signature: `0x00${'0'.repeat(12)}${signature.slice(16)}` },
      later: { signature: signature.replace(/^0x00.{12}/, `0x00${'f'.repeat(12)}`) },
      oneBit: { signature: signature.replace(/.$/, (last) => toHex(Number(`0x${last}`) ^ 1).slice(2)) },
      short: { signature: '0x00' },
      fee: { gasFees: toHex(1n, { size: 32 }) },
    }
    // AA24 is the entry point's code for a bad signature. The name of the change goes along as a
    // label, so a failure tells which one got through.
    for (const [what, change] of Object.entries(changes))
      await expect(submit(change), what).rejects.toThrow('AA24')
    // Unchanged, it has to pass, or the refusals above would prove nothing.
    await submit({})

    expect(await pay()).toMatchObject({ is: 'done' })
    expect(await arrived()).toBe(ONE)
    // The payment has created the account by now. Without its creation code removed, the operation
    // would be turned away for that and never reach the checks of the account that the AA2 codes
    // stand for.
    await expect(submit({ initCode: '0x' }), 'a replay').rejects.toThrow('AA2')
    // The account's own call data, sent to it directly by the main account and not through the
    // entry point, must revert.
    const run = { from: me.account.evmAddress, to: address, data: op.callData }
    await expect(engine.ask('eth_call', [run, 'latest'])).rejects.toThrow('revert')
  },
)

test('an account is created, pays, gets its next key and pays again; what it was charged is what it lost', async () => {
  const { pay, arrived, ...me } = await payer(1)
  const before = await loadPqAccount(me)
  expect(before).toMatchObject({ deployed: false, hotIndex: 0, contractsLive: true })
  const costs = []
  // The order matters: the first payment creates the account, the second uses the same key again,
  // and the last is the only one with the next key. That is why hotUses is 1 at the end and not 3.
  for (const send of [pay, pay, () => rotatePqHotKey(me), pay]) {
    const outcome = await send()
    if (outcome.is !== 'done') throw outcome.error
    costs.push(outcome.costWei ?? 0n)
  }
  expect(await arrived()).toBe(3n * ONE)
  const after = await loadPqAccount(me)
  expect(after).toMatchObject({ deployed: true, hotIndex: 1, hotUses: 1, rootUses: 1 })
  const total = costs.reduce((sum, cost) => sum + cost)
  // The entry point keeps what an operation prepaid and didn't use as a deposit, so balance and
  // deposit have to be added up before the loss can match the costs.
  expect(after.balance + after.deposit).toBe(before.balance - 3n * ONE - total)

  const canMove = async ({ deposit }: PqAccountState) => deposit > (await readPqFees(after)).kept
  expect(await canMove(after)).toBe(false)
  expect(await withdrawPqGasDeposit(me)).toMatchObject({ is: 'unsent' })
  const engine = await world().evm('monad')
  const abi = entryPoint07Abi
  const deposit = encodeFunctionData({ abi, functionName: 'depositTo', args: [after.address] })
  // Raises only the deposit, not the account's balance, so that it now exceeds what has to be
  // kept.
  await engine.send(entryPoint07Address, 2n * ONE, deposit)
  expect(await canMove(await loadPqAccount(me))).toBe(true)
  expect(await withdrawPqGasDeposit(me)).toMatchObject({ is: 'done' })
  const moved = await loadPqAccount(me)
  // Two were deposited, but fees go off and a part stays behind, so the test asks only for more
  // than one to have come back.
  expect(moved.balance).toBeGreaterThan(after.balance + ONE)
  expect(moved.deposit).toBeGreaterThan(0n)
})

test('a main account that the gas sponsor was let into still submits on Monad, and signs nothing on Ethereum', async () => {
  const paid = []
  for (const net of ['monad', 'ethereum'] as const) {
    const { pay, arrived, account } = await payer(1, net)
    const engine = await world().evm(net)
    // This prefix followed by an address is how EIP-7702 marks an account that has delegated its
    // code.
    await engine.ask('anvil_setCode', [account.evmAddress, concatHex(['0xef0100', DELEGATOR])])
    const { is } = await pay()
    // Takes the delegation away again, so that it doesn't outlast this payment.
    await engine.ask('anvil_setCode', [account.evmAddress, '0x'])
    paid.push([is, await arrived()])
  }
  expect(paid).toEqual([
    ['done', ONE],
    ['unsent', 0n],
  ])
})

test('a token that returns false instead of moving is neither called sent nor paid fees for', async () => {
  const { pay, account, friend } = await payer(0)
  const token = someone()
  // Returns one word of zeros to every call.
  await (await world().evm('monad')).ask('anvil_setCode', [token, '0x60205ff3'])
  const spent = () => readTokenBalance(activeChain('monad'), account.evmAddress, 'native')
  const before = await spent()
  const calls = [pqTransferCall(token, friend, 5n)]
  expect(await pay({ calls })).toMatchObject({ is: 'unsent', error: { code: 'token-declined' } })
  expect(await spent()).toBe(before)
})
