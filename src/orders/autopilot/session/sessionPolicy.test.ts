// A stolen session key asks nobody on the device: these calls go straight to the chain.

import { concat, encodeFunctionData, parseEther, toHex, zeroAddress } from 'viem'
import { getTransactionCount, sendRawTransaction, waitForTransactionReceipt } from 'viem/actions'
import { beforeAll, describe, expect, test } from 'vitest'

import { approveCall } from '#chains/evm/allowance.ts'
import { monadPublicClient } from '#chains/evm/monad.ts'
import { networkFees } from '#chains/evm/networkFees.ts'
import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import { someone } from '#chains/testing/testWallet.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { balanceOf, vaultWorld } from '#orders/autopilot/testing/vaultWorld.ts'
import { revokeAgentVault } from '#orders/autopilot/vault/revokeAgentVault.ts'
import { KURU2_NATIVE } from '#portfolio/kuru/core/kuru2Markets.ts'
import type { Call } from '#security/smartAccount/core/accountAbi.ts'
import { sessionExecuteDigest } from '#security/smartAccount/core/digests.ts'
import { encodeExecuteWithSession, encodeRevokeSession } from '#security/smartAccount/core/sessionAbi.ts'
import { CANDOR_ABI, CANDOR_ROUTER } from '#swap/core/candorRouter.ts'
import { kuru2DepositCall, kuru2WithdrawCall } from '#trading/kuru/current/kuru2Calls.ts'
import { tokenAddress } from '#world/evm/tokens.ts'

import { agentSessionSigner, type SessionSigner } from './agentKeys.ts'
import { autopilotStatus } from './autopilotStatus.ts'
import { buildSessionPolicy } from './buildSessionPolicy.ts'
import { gasTankAdvice } from './gasTankAdvice.ts'
import { runPolicyBatch } from './runPolicyBatch.ts'

const { world, armedVault } = vaultWorld(['routes', 'kuru'])
const USDC = tokenAddress('monad', 'USDC')
const THIEF = someone()
const ONE = parseEther('1')
/**
 * As a deadline in seconds this is about 1.1 trillion, so no batch or swap here fails for being
 * late.
 */
const FAR = 2n ** 40n

const call = (part: Partial<Call> & { to: Hex }): Call => ({ value: 0n, data: '0x', ...part })

/**
 * Swaps 1 MON, with the zero address standing for the native token. The least amount out is 0, so
 * a poor price can't be what makes a swap revert. The recipient and the venues are what the cases
 * vary.
 */
function swap(recipient: Hex, venues: { adapter: Hex; params: Hex }[] = []): Call {
  const params = {
    tokenIn: zeroAddress,
    tokenOut: USDC,
    amountIn: ONE,
    minAmountOut: 0n,
    recipient,
    deadline: FAR,
    chunks: 1,
    maxVenues: 0,
    venues,
  }
  const data = encodeFunctionData({ abi: CANDOR_ABI, functionName: 'swapExactIn', args: [params] })
  return { to: CANDOR_ROUTER, value: ONE, data }
}

/** Shows the vault where the policy looks, and points the router at other parameters behind them. */
function swapBehindDecoy(vault: Hex): Call {
  // Cuts off "0x", the selector's 8 digits and the 64 of the offset word: 2 + 8 + 64 = 74. What
  // remains is the parameters alone.
  const paramsOf = ({ data }: Call): Hex => `0x${data.slice(74)}`
  const honest = swap(vault)
  // Offsets count from behind the selector. The offset word takes 32 bytes and the honest
  // parameters 10 words: nine for the fields, one for the empty list's length. The thief's
  // parameters therefore begin at 32 + 320 = 352.
  const offset = toHex(32 + 10 * 32, { size: 32 })
  // The vault still stands in word 5, where the policy looks for the recipient, and the venue
  // words fit too. Only word 0 gives the decoy away, as the policy wants 32 there and finds 352.
  return {
    ...honest,
    data: concat([honest.data.slice(0, 10) as Hex, offset, paramsOf(honest), paramsOf(swap(THIEF))]),
  }
}

/**
 * Signs and sends a batch without `runPolicyBatch`, so that nothing but the chain can refuse it.
 * Returns the receipt's status.
 */
async function force(signer: SessionSigner, vault: Hex, calls: Call[]) {
  const client = monadPublicClient()
  // Read anew for each batch, since one that succeeds uses up its nonce. After a revoke there may
  // be no session, and 1 is used so that a signed batch can still be sent.
  const { session } = await autopilotStatus(vault, signer.address)
  const signature = await signer.signDigest(
    sessionExecuteDigest(vault, signer.address, session?.nonce ?? 1n, FAR, calls),
  )
  // The gas is fixed because estimating it would fail for a batch that reverts, and the
  // transaction would never reach a block.
  const serializedTransaction = await signer.sign({
    ...(await networkFees(client)),
    chainId: 143,
    to: vault,
    data: encodeExecuteWithSession(calls, signer.address, FAR, signature),
    gas: 2_000_000n,
    nonce: await getTransactionCount(client, { address: signer.address }),
  })
  const hash = await sendRawTransaction(client, { serializedTransaction })
  return (await waitForTransactionReceipt(client, { hash, pollingInterval: 20 })).status
}

describe('on the chain', () => {
  // One vault and key serve all the cases in the two tables.
  let armed: Awaited<ReturnType<typeof armedVault>>
  let signer: SessionSigner
  beforeAll(async () => {
    armed = await armedVault()
    signer = await agentSessionSigner(armed.owner)
    // The vault gets USDC so that a token transfer can't revert merely for want of a balance. The
    // key gets MON because it pays for its own transactions.
    await Promise.all([
      world().fund('monad', armed.vault, '100', 'USDC'),
      world().fund('monad', signer.address, '10'),
    ])
  }, 60_000)

  // These show that the policy lets its intended calls through. Without them, the reverts below
  // could come from a batch that never works.
  test.each<[string, (vault: Hex, main: Hex) => Call]>([
    ['a swap that pays the vault', (vault) => swap(vault)],
    ["a deposit into the vault's Kuru account", (vault) => kuru2DepositCall(vault, KURU2_NATIVE, ONE)],
    ['MON for the main account', (_, main) => call({ to: main, value: ONE })],
  ])('%s runs', async (_, callOf) => {
    expect(await force(signer, armed.vault, [callOf(armed.vault, armed.main as Hex)])).toBe('success')
  })

  // Each row breaks one limit of the policy. For the gas row, 3 MON is sent to the key while the
  // cap is 4 refills of 0.5, so 2 MON a day.
  test.each<[string, (vault: Hex, key: Hex) => Call]>([
    ['MON for a stranger', () => call({ to: THIEF, value: ONE })],
    ['a token for a stranger', () => call(tokenTransfer(USDC, THIEF, 1n))],
    ['a token for the key itself', (_, key) => call(tokenTransfer(USDC, key, 1n))],
    ['an approval for a stranger', () => call(approveCall(USDC, THIEF, 1n))],
    ['more gas than a day allows', (_, key) => call({ to: key, value: 3n * ONE })],
    ['a swap that pays a stranger', () => swap(THIEF)],
    ['the same behind a decoy', swapBehindDecoy],
    ["a swap through a stranger's venue", (vault) => swap(vault, [{ adapter: THIEF, params: '0x' }])],
    ["a deposit into a stranger's Kuru account", () => kuru2DepositCall(THIEF, KURU2_NATIVE, ONE)],
    ['a withdrawal from Kuru', () => call(kuru2WithdrawCall(1n, KURU2_NATIVE, 1n, THIEF))],
    ['a call of the vault itself', (vault, key) => call({ to: vault, data: encodeRevokeSession(key) })],
  ])('%s reverts, and is refused on the device before that', async (_, callOf) => {
    const { owner, vault } = armed
    const calls = [callOf(vault, signer.address)]
    // The `index` matters: it is set where the calls are checked against the policy, so a refusal
    // for an empty tank or a missing session wouldn't pass as this one.
    expect(await runPolicyBatch(owner, vault, calls)).toMatchObject({
      is: 'unsent',
      error: { name: 'AutopilotRefusal', index: 0 },
    })
    // The same calls then go around the device's check, to show that the chain enforces the limit
    // by itself.
    expect(await force(signer, vault, calls)).toBe('reverted')
    // A revert alone could hide a payment from an earlier row, so both of the stranger's balances
    // must still be zero.
    expect([await balanceOf(THIEF), await balanceOf(THIEF, 'USDC')]).toEqual([0n, 0n])
  })

  // Arms a vault of its own, as revoking the shared one would spoil the other cases.
  test('a revoked key can do nothing', async () => {
    const { owner, vault } = await armedVault()
    // Taken before the revoke, so that the test holds on to the very key that was granted.
    const old = await agentSessionSigner(owner)
    await revokeAgentVault(owner)
    // With MON for gas the transaction gets into a block, and its revert comes from the missing
    // session.
    await world().fund('monad', old.address, '10')
    expect(await force(old, vault, [swap(vault)])).toBe('reverted')
  })
})

const request = { mainAddress: someone(), vault: someone(), sessionSigner: someone(), days: 0.5 }

// Half a day is 43200 seconds, and 1000 + 43200 = 44200.
test('a policy lasts for its days', () => {
  expect(buildSessionPolicy(request, 1000).validUntil).toBe(44_200n)
})

// The main account is given in lower case to show that spelling doesn't hide a match. The router
// is a target because all features are on by default, so it can be neither the key nor a token.
test.each([
  [{ days: 0 }, 'Set a duration above zero.'],
  [{ sessionSigner: request.mainAddress.toLowerCase() }, 'cannot be the main account'],
  [{ features: ['anchoring'] }, 'Pick at least one feature.'],
  [{ sessionSigner: CANDOR_ROUTER }, 'cannot be a target'],
  [{ extraTokens: [CANDOR_ROUTER] }, 'A token cannot also be a target.'],
  [{ extraTokens: [request.sessionSigner] }, 'cannot be a token'],
] as const)('no policy is built with %o', (change, sentence) => {
  expect(() => buildSessionPolicy({ ...request, ...change })).toThrow(sentence)
})

// The rows sit on the edges. 0.3 is still healthy, and 0.1 is just enough to start a refill where
// 0.09 is not. The vault needs the refill of 0.5 on top of its reserve, 10.5 in all, and one wei
// less counts as empty.
test.each([
  ['0.3', '0', false, 'none'],
  ['0.29', '9', false, 'stranded'],
  ['0.09', '9', true, 'stranded'],
  ['0.1', '10.499999999999999999', true, 'vault-empty'],
  ['0.1', '10.5', true, 'refill'],
])('a tank of %s beside a vault of %s, refillable %s: %s', (tank, vault, canRefill, action) => {
  expect(gasTankAdvice(parseEther(tank), parseEther(vault), canRefill).action).toBe(action)
})
