// The contract judges the device's replay of a policy: both must refuse the same call for the same reason.

import 'fake-indexeddb/auto'

import {
  BaseError,
  ContractFunctionRevertedError,
  encodeFunctionData,
  erc20Abi,
  pad,
  zeroAddress,
} from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { readContract, simulateContract } from 'viem/actions'
import { beforeAll, describe, expect, test } from 'vitest'

import { monadPublicClient } from '#chains/evm/monad.ts'
import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import { AUSD } from '#chains/sponsor/testing/sponsoredWorld.ts'
import { someone } from '#chains/testing/testWallet.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { contract } from '#world/contracts/compile.ts'

import { readHead } from './accountReads.ts'
import type { Call, PasskeyVersion } from './core/accountAbi.ts'
import { checkSessionCalls, PLAIN_VALUE_SELECTOR } from './core/checkSessionCalls.ts'
import { sessionExecuteDigest } from './core/digests.ts'
import {
  encodeExecuteWithSession,
  encodeGrantSession,
  encodeRevokeSession,
  SESSION_ABI_V1,
  sessionAbiFor,
} from './core/sessionAbi.ts'
import {
  isSessionLive,
  permissionTargets,
  readSessionPolicy,
  sessionAllowance,
} from './core/sessionPolicy.ts'
import { executeOnOwnAccount } from './testing/executeOnOwnAccount.ts'
import { passkeyWorld } from './testing/passkeyWorld.ts'

const { world, newPayer, newV1Payer } = passkeyWorld()

const agent = privateKeyToAccount(generatePrivateKey())
const [HOME, ROUTER, STRANGER] = [someone(), someone(), someone()]
const SWAP = '0x12345678'
const WINDOW = 3600
const DEADLINE = 2n ** 40n

const call = (to: Hex, data: Hex = '0x', value = 0n): Call => ({ to, data, value })
const transfer = (to: Hex, raw: bigint) => ({ ...tokenTransfer(AUSD, to, raw), value: 0n })
const approve = (spender: Hex) =>
  call(AUSD, encodeFunctionData({ abi: erc20Abi, functionName: 'approve', args: [spender, 9n] }))
const swapFor = (to: Hex, value = 0n) => call(ROUTER, `${SWAP}${'0'.repeat(64)}${pad(to).slice(2)}`, value)

async function granted(version: PasskeyVersion) {
  const { payer, address } = await (version === 2 ? newPayer('5') : newV1Payer())
  const own = async (data: Hex, point = false) =>
    orThrow(await executeOnOwnAccount(payer, [call(address, data)], point))
  const limits = { validUntil: BigInt((await readHead()).time + 86_400), window: WINDOW, nativeCap: 50n }
  const grant = encodeGrantSession(agent.address, {
    ...limits,
    gasCap: 20n,
    tokens: [{ address: AUSD, cap: 100n }],
    permissions: [
      { target: HOME, selector: PLAIN_VALUE_SELECTOR, rules: [] },
      { target: agent.address, selector: PLAIN_VALUE_SELECTOR, rules: [] },
      { target: ROUTER, selector: SWAP, rules: [{ offset: 36, value: pad(HOME) }] },
    ],
  })
  const old = { ...limits, targets: [HOME, ROUTER], tokens: [AUSD], tokenCaps: [100n] } as const
  if (version === 2) await own(encodeRevokeSession(agent.address), true).then(() => own(grant))
  else
    await own(
      encodeFunctionData({ abi: SESSION_ABI_V1, functionName: 'grantSession', args: [agent.address, old] }),
    )

  const policyOf = async (now = version) => {
    const view = await readContract(monadPublicClient(), {
      address,
      abi: sessionAbiFor(now),
      functionName: 'session',
      args: [agent.address],
    })
    return readSessionPolicy(view, { signer: agent.address })
  }
  const sign = async (calls: Call[], now = version) => {
    const { nonce } = await policyOf(now)
    return agent.sign({
      hash: sessionExecuteDigest(address, agent.address, nonce, DEADLINE, calls, 143, now),
    })
  }
  /** "ok", "1 cap", or the name of another error. */
  const judge = (calls: Call[], signature: Hex) =>
    simulateContract(monadPublicClient(), {
      address,
      account: STRANGER,
      abi: contract('passkeyAccount/PasskeyAccountV2').abi,
      functionName: 'executeWithSession',
      args: [calls, agent.address, DEADLINE, signature],
    }).then(
      () => 'ok',
      (error: BaseError) => {
        const { data } = error.walk(
          (one) => one instanceof ContractFunctionRevertedError,
        ) as ContractFunctionRevertedError
        return data?.args?.join(' ') || data?.errorName
      },
    )
  const verdicts = async (calls: Call[], now = version) => {
    const check = checkSessionCalls(await policyOf(now), address, calls, (await readHead()).time)
    return [check.ok ? 'ok' : `${check.index} ${check.reason}`, await judge(calls, await sign(calls, now))]
  }
  const run = async (calls: Call[]) => {
    const signature = await sign(calls)
    await (
      await world().evm('monad')
    ).send(address, 0n, encodeExecuteWithSession(calls, agent.address, DEADLINE, signature))
    return signature
  }
  return { address, own, grant, policyOf, sign, judge, verdicts, run }
}

describe('a batch', () => {
  let accounts: Awaited<ReturnType<typeof granted>>[]
  beforeAll(async () => void (accounts = [await granted(1), await granted(2)]))

  test.each<[string, (self: Hex) => Call[], string, string]>([
    [
      'that fills every cap',
      () => [transfer(HOME, 91n), approve(ROUTER), swapFor(HOME, 30n), call(HOME, '0x', 20n)],
      'ok',
      'ok',
    ],
    ['on the account itself', (self) => [call(HOME), call(self)], '1 self', '1 self'],
    ['to a stranger', () => [call(STRANGER, '0x', 1n)], '0 target', '0 target'],
    ['of two transfers above the cap', () => [transfer(HOME, 60n), transfer(HOME, 41n)], '1 cap', '1 cap'],
    ['above the native cap', () => [swapFor(HOME, 30n), call(HOME, '0x', 21n)], '1 cap', '1 cap'],
    ['that approves a stranger', () => [approve(STRANGER)], '0 target', '0 target'],
    ['of tokens for the signer', () => [transfer(agent.address, 1n)], '0 target', '0 target'],
    [
      'with another token function',
      () => [call(AUSD, `0x39509351${transfer(HOME, 1n).data.slice(10)}`)],
      '0 selector',
      '0 selector',
    ],
    [
      'with a longer transfer',
      () => [call(AUSD, `${transfer(HOME, 1n).data}00`)],
      '0 selector',
      '0 selector',
    ],
    ['of gas money', () => [call(agent.address, '0x', 20n), call(HOME, '0x', 50n)], '0 target', 'ok'],
    ['of too much gas money', () => [call(agent.address, '0x', 21n)], '0 target', '0 cap'],
    ['with data for the signer', () => [call(agent.address, SWAP)], '0 target', '0 selector'],
    ['without data for a router', () => [call(ROUTER)], 'ok', '0 function'],
    ['with the zero selector spelled out', () => [call(HOME, PLAIN_VALUE_SELECTOR)], 'ok', '0 function'],
    ['with half a selector', () => [call(HOME, '0x0000')], 'ok', '0 function'],
    ['with another argument', () => [swapFor(STRANGER)], 'ok', '0 arg'],
    [
      'that ends before the argument',
      () => [call(ROUTER, swapFor(HOME).data.slice(0, -2) as Hex)],
      'ok',
      '0 arg',
    ],
  ])('%s', async (_, callsOf, v1, v2) => {
    const found = await Promise.all(accounts.map(({ address, verdicts }) => verdicts(callsOf(address))))
    expect(found).toEqual([
      [v1, v1],
      [v2, v2],
    ])
  })
})

test('caps count across batches until the window ends; no signature serves twice, nor after a revoke', async () => {
  const { address, own, grant, policyOf, sign, judge, verdicts, run } = await granted(2)
  const spend = [transfer(HOME, 70n), call(HOME, '0x', 15n), call(agent.address, '0x', 8n)]
  expect(await judge(spend, await run(spend))).toBe('BadSignature')
  const policy = await policyOf()
  const windowEndsAt = Number(policy.windowStart) + WINDOW
  expect(permissionTargets(policy)).toEqual(policy.targets.map((target) => target.toLowerCase()))
  expect(sessionAllowance(policy, windowEndsAt - 1)).toMatchObject({
    native: 35n,
    gas: 12n,
    tokens: [{ left: 30n }],
    windowEndsAt,
  })
  expect(sessionAllowance(policy, windowEndsAt)).toMatchObject({
    native: 50n,
    windowEndsAt: windowEndsAt + WINDOW,
  })
  expect(checkSessionCalls(policy, address, [call(HOME, '0x', 36n)], windowEndsAt - 1)).toMatchObject({
    asset: zeroAddress,
  })
  expect([0, 1].map((late) => isSessionLive(policy, Number(policy.validUntil) + late))).toEqual([true, false])
  expect(await verdicts(spend)).toEqual(['0 cap', '0 cap'])
  await world().advance(WINDOW * 1000)
  expect(await verdicts(spend)).toEqual(['ok', 'ok'])

  const kept = await sign(spend)
  await own(encodeRevokeSession(agent.address))
  expect(await policyOf()).toMatchObject({ stale: false, validUntil: 0n })
  expect(await judge(spend, await sign(spend))).toBe('NoSession')
  await own(grant)
  expect(await judge(spend, kept)).toBe('BadSignature')
  await world().advance(86_401_000)
  expect(await judge(spend, await sign(spend))).toBe('NoSession')
})

test('a session’s signature serves only its own calls, on its own account', async () => {
  const [one, other] = [await granted(2), await granted(2)]
  const spend = [transfer(HOME, 1n)]
  const signature = await one.sign(spend)
  expect([
    await one.judge(spend, signature),
    await one.judge([transfer(HOME, 2n)], signature),
    await other.judge(spend, signature),
  ]).toEqual(['ok', 'BadSignature', 'BadSignature'])
})

test('a session of version 1 is stale under version 2 until it is granted again, and only by the account', async () => {
  const { address, own, grant, policyOf, verdicts } = await granted(1)
  await own('0x', true)
  expect(isSessionLive(await policyOf(2), 0)).toBe(false)
  expect(await verdicts([call(HOME)], 2)).toEqual(['0 stale', '0 stale'])
  await expect(
    (await world().evm('monad')).ask('eth_call', [{ from: agent.address, to: address, data: grant }]),
  ).rejects.toThrow('revert')
  await own(grant)
  expect(await verdicts([call(HOME)], 2)).toEqual(['ok', 'ok'])
})
