import { parseGwei } from 'viem'
import { describe, expect, test } from 'vitest'

import { broadcastVerdict, isBroadcastRejection } from './broadcastOutcome.ts'
import type { FeeFields } from './networkFees.ts'
import { resolvePendingOutcome } from './pendingOutcome.ts'
import { bumpFees, cancelGasLimit, checkReplacementFee } from './replacement.ts'
import type { AttemptKind, SentAttempt } from './sentTransaction.ts'

describe('what a failed broadcast means', () => {
  test.each([
    ['nonce too low: next nonce 8, tx nonce 7', true],
    ['NONCE TOO LOW, already known', false],
    ['tx fee (1.20 ether) exceeds the configured cap (1.00 ether)', true],
    ['invalid chain id for signer', true],
    ['The request took too long to respond.', false],
    ['insufficient gas for floor data gas cost: gas 21000, minimum needed 22040', true],
  ])('"%s" is a refusal: %s', (text, refused) => {
    expect(isBroadcastRejection(text)).toBe(refused)
  })

  const refused = {
    message: 'insufficient funds',
    rejection: true,
    lookup: 'missing',
    latestNonce: 7,
    nonce: 7,
  }
  test.each([
    ['refused and not to be found', {}, 'absent'],
    ['refused, and its number is taken', { latestNonce: 8 }, 'unsure'],
    ['refused, and nobody says which number is next', { latestNonce: null }, 'unsure'],
    ['refused, and nobody answers where it is', { lookup: 'unknown' }, 'unsure'],
    ['refused, and waiting all the same', { lookup: 'pending' }, 'sent'],
    ['known already', { message: 'already known', rejection: false }, 'sent'],
    ['not answered', { message: 'Failed to fetch', rejection: false }, 'unsure'],
  ])('%s: %o is %s', (_, seen, verdict) => {
    expect(broadcastVerdict({ ...refused, ...seen } as Parameters<typeof broadcastVerdict>[0])).toBe(verdict)
  })
})

describe('a sent payment', () => {
  const MINUTE = 60_000
  const attempts = (...kinds: AttemptKind[]) =>
    kinds.map((kind, at) => ({ hash: `0x${at}`, kind, at: 0 }) as unknown as SentAttempt)
  const changed = attempts('original', 'speedup')
  test.each([
    ['is there in its second version', changed, ['missing', 'success'], 0, 'confirmed'],
    ['failed before that', changed, ['reverted', 'success'], 0, 'failed'],
    ['is canceled', attempts('original', 'cancel'), ['missing', 'success'], 0, 'cancelled'],
    ['waits in one version', changed, ['missing', 'pending'], 0, 'pending'],
    ['may wait where nobody answers', changed, ['missing', 'unknown'], 9, 'unknown'],
    ['was overtaken by another one', changed, ['missing', 'missing'], 0, 'replaced', 8],
    ['may have landed so long ago that no node knows', changed, ['missing', 'missing'], 20_000, 'unknown', 8],
    ['was forgotten weeks ago, its number unused', changed, ['missing', 'missing'], 20_000, 'dropped'],
    ['may still show up', changed, ['missing', 'missing'], 4, 'unknown'],
    ['was forgotten', changed, ['missing', 'missing'], 6, 'dropped'],
  ] as const)('%s', (_, sent, seen, minutes, state, latestNonce: number = 7) => {
    const statuses = new Map(seen.map((status, at) => [`0x${at}`, status]))
    const record = { attempts: sent, nonce: 7, createdAt: 0 }
    expect(resolvePendingOutcome(statuses, record, latestNonce, minutes * MINUTE).state).toBe(state)
  })
})

describe('a fee that takes the place of another', () => {
  const market = (cap: string, tip: string): FeeFields => ({
    type: 'eip1559',
    maxFeePerGas: parseGwei(cap),
    maxPriorityFeePerGas: parseGwei(tip),
  })

  test('is an eighth higher, or what the network asks for', () => {
    expect(bumpFees(market('100', '2'), market('90', '3'))).toEqual({
      type: 'eip1559',
      maxFeePerGas: parseGwei('112.5') + 1n,
      maxPriorityFeePerGas: parseGwei('3'),
    })
    expect(bumpFees({ type: 'legacy', gasPrice: parseGwei('10') }, null)).toEqual({
      type: 'legacy',
      gasPrice: parseGwei('11.25') + 1n,
    })
  })

  test.each([
    [500_000n, 300_000n, 300_000n],
    [500_000n, 100_000n, 210_000n],
    [20_000n, 100_000n, 21_000n],
    [null, 100_000n, 21_000n],
  ])('needs for a cancel that is estimated at %s after %s gas: %s', (estimate, original, limit) => {
    expect(cancelGasLimit(estimate, original)).toBe(limit)
  })

  const ETHER = 10n ** 18n
  const usual = {
    next: market('113', '3'),
    original: market('100', '2'),
    suggestion: market('90', '3'),
    gas: 21_000n,
    balanceWei: ETHER,
    paymentWei: ETHER,
  }
  test.each<[string, Partial<typeof usual> | { suggestion: null } | { balanceWei: null }, string]>([
    ['as usual', {}, 'ok'],
    ['that nobody can compare', { suggestion: null }, 'confirm'],
    ['on a balance that can’t be read', { balanceWei: null }, 'confirm'],
    ['of half the payment', { paymentWei: ETHER / 1000n }, 'confirm'],
    ['of more than there is', { balanceWei: 0n }, 'refuse'],
    ['of four times the first', { next: market('451', '3'), suggestion: market('451', '3') }, 'confirm'],
    ['of more than twenty times the first', { next: market('2300', '3') }, 'refuse'],
  ])('%s: %s', (_, fee, level) => {
    expect(checkReplacementFee({ ...usual, ...fee }).level).toBe(level)
  })
})
