import { expect, test } from 'vitest'

import { permit2ProblemText } from './permit2ProblemText.ts'
import { PERMIT2_KINDS, SPENDER, TOKEN, permit2 } from '#guard/testing/permits.ts'

import { isNeverExpiring, isUnlimitedAmount } from '#guard/core/allowance.ts'
import { readPermit2 } from '#guard/core/readPermit2.ts'
import { readUint } from '#guard/core/typedData.ts'

test('what counts as unlimited and as never', () => {
  const max = (bits: bigint) => 2n ** bits - 1n
  expect([max(96n), max(128n), max(160n), max(256n), 2n ** 200n + 1n].every(isUnlimitedAmount)).toBe(true)
  expect([2n ** 200n, max(160n) - 1n, 0n].some(isUnlimitedAmount)).toBe(false)
  expect([max(47n), 2n ** 47n].map(isNeverExpiring)).toEqual([false, true])
})

test('numbers are read strictly', () => {
  const refused = ['-1', '1.5', '0x', '', ' 1', '0'.repeat(79), 256, -1, 1.5, true, ['1']]
  expect(refused.filter((value) => readUint(value, 8) !== undefined)).toEqual([])
  expect(['0xff', '255', 255, 255n].map((value) => readUint(value, 8))).toEqual([255n, 255n, 255n, 255n])
})

test.each(PERMIT2_KINDS)(
  'an honest %s has no problems, and the largest amount makes it unlimited',
  (kind) => {
    const reading = readPermit2(JSON.stringify(permit2(kind)))
    expect(reading).toMatchObject({
      problems: [],
      unlimited: false,
      neverExpires: false,
      canonical: true,
      spender: SPENDER,
    })
    expect(reading?.tokens[0]).toMatchObject({ token: TOKEN, amount: 1_500_000n })
    expect(reading?.witness).toBe(kind.includes('Witness'))
    expect(readPermit2(permit2(kind, { amount: String(2n ** 160n - 1n) }))).toMatchObject({
      problems: [],
      unlimited: true,
    })
  },
)

type Data = ReturnType<typeof permit2>
const entry = permit2('PermitSingle').message['details']

test.each<[(typeof PERMIT2_KINDS)[number], (data: Data) => unknown, ...string[]]>([
  [
    'PermitSingle',
    ({ domain }) => (domain.verifyingContract = TOKEN),
    'it is not addressed to the Permit2 contract',
  ],
  ['PermitSingle', (data) => (data.primaryType = 'constructor'), 'constructor is not a Permit2 message type'],
  ['PermitSingle', (data) => Reflect.deleteProperty(data, 'types'), 'it has no type definitions'],
  ['PermitSingle', ({ types }) => delete types['PermitDetails'], 'the type PermitDetails is not defined'],
  [
    'PermitSingle',
    ({ types }) => types['PermitDetails']?.splice(1, 1, { name: 'amount', type: 'uint256' }),
    'the type PermitDetails gives amount as uint256',
  ],
  [
    'PermitSingle',
    ({ types }) => types['PermitSingle']?.push({ name: 'spender', type: 'address' }),
    'the type PermitSingle repeats spender',
  ],
  ['PermitSingle', ({ types }) => types['PermitSingle']?.pop(), "the type PermitSingle is not Permit2's"],
  ['PermitSingle', ({ message }) => (message['value'] = '1'), 'it carries an extra field "value"'],
  [
    'PermitSingle',
    ({ message }) => (message['details'] = [entry]),
    'details should be one entry, not a list',
  ],
  [
    'PermitSingle',
    ({ message }) => (message['details'] = { token: 'USDC', amount: ['1'], expiration: 1 }),
    'the entry has no valid token address',
    'the entry has no valid amount',
    'the entry has no valid nonce',
  ],
  ['PermitBatch', ({ message }) => (message['details'] = []), 'it covers no tokens'],
  ['PermitBatch', ({ message }) => (message['details'] = [entry, 7]), 'entry 2 is not readable'],
  [
    'PermitBatch',
    ({ message }) => (message['details'] = Array(60).fill(entry)),
    'it covers 60 tokens, more than ZELVAR will read',
  ],
  ['PermitTransferFrom', ({ message }) => delete message['deadline'], 'it has no valid deadline'],
  ['PermitWitnessTransferFrom', ({ message }) => delete message['order'], 'it has no witness data'],
])('a %s that departs from the real one counts as unlimited: %#', (kind, change, ...problems) => {
  const data = permit2(kind)
  change(data)
  const reading = readPermit2(data)
  expect(reading?.problems.map(permit2ProblemText)).toEqual(problems)
  expect(reading?.unlimited).toBe(true)
})

test("zkSync's own Permit2 counts only there", () => {
  const on = (chainId: unknown) =>
    readPermit2({
      ...permit2('PermitSingle'),
      domain: { chainId, verifyingContract: '0x0000000000225e31D15943971F47aD3022F714Fa' },
    })
  expect([on('0x144')?.canonical, on(1)?.canonical]).toEqual([true, false])
})

test('other typed data is none of its business, unless it borrows the name or the shape', () => {
  const mail = { primaryType: 'Mail', domain: { name: 'Post' }, message: { details: 'none' } }
  expect([mail, '[]', '{', null].map(readPermit2)).toEqual([undefined, undefined, undefined, undefined])
  expect(readPermit2({ ...mail, domain: { name: 'PERMIT2' } })?.unlimited).toBe(true)
  expect(readPermit2({ ...mail, message: { permitted: [{ amount: 1 }] } })).toMatchObject({
    kind: 'transfer',
    neverExpires: true,
  })
})
