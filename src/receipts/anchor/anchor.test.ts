import 'fake-indexeddb/auto'
import { readContract } from 'viem/actions'
import { beforeEach, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import { delegateForGasless } from '#chains/sponsor/delegation.ts'
import { losingTheAnswer, sponsoredWorld } from '#chains/sponsor/testing/sponsoredWorld.ts'
import { REPUTATION_REGISTRY } from '#config/deployment/agentIdentity.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { kvStore } from '#lib/kvStore.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { proposeReceipt } from '#receipts/proposeReceipt.ts'
import { listReceipts } from '#receipts/receiptStore.ts'
import { declineReceipt } from '#receipts/settleReceipt.ts'
import { signPendingReceipts } from '#receipts/signPendingReceipts.ts'

import { anchorPendingReceipts } from './anchorPendingReceipts.ts'
import { anchorReceipt } from './anchorReceipt.ts'
import { RECEIPT_FEEDBACK_TAG, reputationAbi } from './core/feedback.ts'
import { silentPayerFor } from './silentPayerFor.ts'
import { verifyAnchorFeedback } from './verifyAnchorFeedback.ts'

const { world, newPayer } = sponsoredWorld('sponsor', 'agentIdentity')

beforeEach(async () => {
  await kvStore.clear()
  const { agent } = useSettingsStore.getState()
  useSettingsStore.setState({ loaded: true, agent: { ...agent, anchorReceipts: true } })
})

/** Somebody with one declined and signed receipt. */
async function newOwner(mon: string) {
  const owner = await newPayer(mon)
  const permissions = { maxTradeUsd: null, disabledTools: [], privacyEnabled: true }
  const meta = { provider: 'local', model: 'm', permissions } as const
  await declineReceipt(await proposeReceipt({ tool: 'send', args: {} }, meta))
  await signPendingReceipts(owner.signMessage, owner.address)
  const sign = vi.spyOn(owner.payer.keyring, 'signEvmTransaction')
  return { ...owner, sign, receipt: await newest() }
}
const newest = async () => (await listReceipts())[0] as AgentReceipt
const logsOf = async (hash = '') => (await readReceipt(activeChain('monad'), hash as Hex)).receipt.logs

test('a signed receipt is anchored once, and its anchor proves exactly this receipt', async () => {
  const { payer, receipt, address } = await newOwner('20')
  expect(await anchorPendingReceipts(payer)).toBe(1)
  expect(await anchorPendingReceipts(payer)).toBe(0)
  const anchored = await newest()
  expect(anchored.anchor).toMatchObject({ agentId: '8004', client: address, feedbackIndex: '1' })
  await expect(anchorReceipt(anchored, payer, 'self')).rejects.toThrow('cannot be anchored')
  await expect(anchorReceipt(receipt, (await newPayer()).payer, 'self')).rejects.toThrow(
    'account that signed',
  )

  const logs = await logsOf(anchored.anchor?.txHash)
  expect(verifyAnchorFeedback(anchored, logs)).toMatchObject({ ok: true, feedback: { value: 0n } })
  const otherAgent = { ...anchored, anchor: { ...anchored.anchor, agentId: '1' } } as AgentReceipt
  for (const [checked, seen, reason] of [
    [{ ...anchored, prompt: 'other' }, logs, 'altered after anchoring'],
    [otherAgent, logs, 'different agent'],
    [anchored, [], 'carries no'],
  ] as const)
    expect(verifyAnchorFeedback(checked, seen)).toMatchObject({
      ok: false,
      reason: expect.stringContaining(reason),
    })
})

test('an anchor whose confirmation times out is looked up by the next try, which sends nothing', async () => {
  const { payer, receipt, sign } = await newOwner('20')
  await world().mining('monad', false)
  await expect(anchorReceipt(receipt, payer, 'self', { timeoutMs: 1 })).rejects.toMatchObject({
    fate: 'unsure',
  })
  await expect(anchorReceipt(receipt, payer, 'self')).rejects.toThrow('may still land')
  await world().mining('monad', true)
  const hash = await anchorReceipt(receipt, payer, 'self')
  expect((await newest()).anchor).toMatchObject({ txHash: hash, feedbackIndex: '1' })
  expect(sign).toHaveBeenCalledOnce()
})

test('the same through the sponsor, whose answer was lost', async () => {
  const { payer, receipt, meddle } = await newOwner('0')
  expect(await silentPayerFor(payer.account.evmAddress)).toBeNull()
  await delegateForGasless(payer)
  expect(await silentPayerFor(payer.account.evmAddress)).toBe('sponsored')
  meddle(losingTheAnswer)
  await anchorReceipt(receipt, payer, 'sponsored')
  const { anchor } = await newest()
  // As after a reload before it was written down.
  await kvStore.set('zelvar-agent-receipts', [receipt])
  expect(await anchorReceipt(receipt, payer, 'sponsored')).toBe(anchor?.txHash)
})

test('what the sponsor refused and kept is taken back before the account pays itself', async () => {
  const { payer, receipt, withhold, address } = await newOwner('20')
  await delegateForGasless(payer)
  const include = withhold()
  await expect(anchorReceipt(receipt, payer, 'sponsored')).rejects.toMatchObject({ fate: 'unsure' })
  const hash = await anchorReceipt(receipt, payer, 'self')
  expect((await newest()).anchor).toMatchObject({ txHash: hash, feedbackIndex: '1', client: address })
  await include()
  const registry = { address: REPUTATION_REGISTRY, abi: reputationAbi } as const
  const args = [8004n, [address], RECEIPT_FEEDBACK_TAG, ''] as const
  const client = evmClient(activeChain('monad'))
  const [count] = await readContract(client, { ...registry, functionName: 'getSummary', args })
  expect(count).toBe(1n)
})

test.each([
  ['10.05', null],
  ['10.06', 'self'],
])('with %s MON the silent payer is %s', async (mon, silent) => {
  expect(await silentPayerFor((await newPayer(mon)).address)).toBe(silent)
})

test('nothing is anchored while the setting is off', async () => {
  const { payer } = await newOwner('20')
  const { agent } = useSettingsStore.getState()
  useSettingsStore.setState({ agent: { ...agent, anchorReceipts: false } })
  expect(await anchorPendingReceipts(payer)).toBe(0)
})
