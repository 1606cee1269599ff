import { expect, test } from 'vitest'

import { ACCOUNT, siteRequest } from '#guard/testing/siteRequests.ts'

import { evmTransactionOf, solanaRequestTxs } from './siteRequest.ts'

const { evmAddress: me } = ACCOUNT
const other = `0x${'22'.repeat(20)}`

test.each([
  ['solana', 'signMessage', 'solana_signMessage', ACCOUNT.solanaAddress],
  ['solana', 'sol_signTransaction', 'solana_signTransaction', ACCOUNT.solanaAddress],
  ['solana', 'sol_connect', 'connect', ACCOUNT.solanaAddress],
  ['solana', 'eth_sendTransaction', 'solana_eth_sendTransaction', ACCOUNT.solanaAddress],
  ['near', 'signIn', 'near_signIn', ACCOUNT.nearAddress],
  ['near', 'near_signMessage', 'near_signMessage', ACCOUNT.nearAddress],
  ['evm', 'personal_sign', 'personal_sign', me],
] as const)('%s %s is %s, bound to the address of its family', (family, name, method, address) => {
  const request = siteRequest(name, undefined, { family })
  expect(request).toMatchObject({ method, account: { id: 'hd:0', address } })
  expect(request.chain?.id).toBe(family === 'evm' ? 'base' : undefined)
})

test.each([
  [['hello', me], 'hello'],
  [[me, 'hello'], 'hello'],
  [[other, me], other],
  [[me], undefined],
])('personal_sign of %j has the message %s', (params, message) => {
  expect(siteRequest('personal_sign', params).params).toEqual([message, me])
})

test.each([
  [{ input: '0x095EA7B3' }, '0x095ea7b3'],
  [{ data: '0xab', input: '0xAB' }, '0xab'],
  [{ data: null, input: '0xab' }, '0xab'],
  [{ data: '' }, '0x'],
])('the calldata of %j is %s', (fields, data) => {
  expect(evmTransactionOf(siteRequest('eth_sendTransaction', [{ to: other, ...fields }]))).toEqual({
    to: other,
    data,
  })
})

test.each([
  [{ data: '0x', input: '0x095ea7b3' }, /two different/],
  [{ data: '0xaa', input: '0xbb' }, /two different/],
  [{ data: '095ea7b3' }, /couldn’t read/],
  [{ input: ['0x095ea7b3'] }, /couldn’t read/],
  ['0x095ea7b3', /couldn’t read/],
  [{ to: [other] }, /couldn’t read/],
  [{ to: other, chainId: '0x1' }, /for chain 1, but the site is connected on Base/],
  [{ to: other, chainId: 'base' }, /couldn’t read/],
])('the transaction %j is refused', (transaction, reason) => {
  expect(() => siteRequest('eth_sendTransaction', [transaction])).toThrow(reason)
})

test.each(['0x2105', 8453, '8453', null])('a transaction may name its own network as %j', (chainId) => {
  expect(siteRequest('eth_sendTransaction', [{ to: other, chainId }]).chain?.id).toBe('base')
})

test("another family's method can't come in as an EVM request", () => {
  expect(() => siteRequest('solana_signTransaction', ['AA'], { family: 'evm' })).toThrow(/couldn’t read/)
})

test('what the site changes afterwards is not what gets signed', () => {
  const data = { message: { value: 1 } }
  const request = siteRequest('eth_signTypedData_v4', [me, data])
  data.message.value = 2
  expect(request.params[1]).toEqual({ message: { value: 1 } })
})

test('Solana transactions are found in every form of request', () => {
  const found = (method: string, params: unknown) => solanaRequestTxs(siteRequest(`solana_${method}`, params))
  expect(found('signTransaction', { transaction: 'AA' })).toEqual(['AA'])
  expect(found('signAndSendTransaction', ['AA', {}])).toEqual(['AA'])
  expect(found('signAllTransactions', [['AA', 'BB']])).toEqual(['AA', 'BB'])
  expect(found('signMessage', ['AA'])).toBeUndefined()
})
