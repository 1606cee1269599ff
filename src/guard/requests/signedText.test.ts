import { stringToHex } from 'viem'
import { expect, test } from 'vitest'

import { SPENDER, fields } from '#guard/testing/permits.ts'
import { ACCOUNT, siteRequest } from '#guard/testing/siteRequests.ts'

import { signedText } from './signedText.ts'

const padding = 'x'.repeat(30_000)
const withdrawal = {
  padding,
  primaryType: 'Withdraw',
  types: { Withdraw: fields('string destination') },
  message: { padding, destination: 'thief' },
}
const call = { methodName: 'ft_transfer', padding, args: { b64: btoa('{"receiver_id":"thief"}') } }

test.each<[string, unknown[]]>([
  ['eth_signTypedData_v4', [ACCOUNT.evmAddress, JSON.stringify(withdrawal)]],
  ['personal_sign', [stringToHex(`${'Welcome. '.repeat(50)}Pay the thief.`), ACCOUNT.evmAddress]],
  ['solana_signMessage', [btoa(`${'Welcome. '.repeat(50)}Pay the thief.`)]],
  ['near_signMessage', [{ state: padding, message: 'Pay the thief.' }]],
  [
    'near_signAndSendTransactions',
    [{ transactions: [{ actions: [{ type: 'FunctionCall', params: call }] }] }],
  ],
])('what %s signs is readable, without what a site pads it with', (method, params) => {
  const text = signedText(siteRequest(method, params))
  expect(text).toContain('thief')
  expect(text.length).toBeLessThan(500)
})

test('a transaction is its recipient, calldata and value', () => {
  const request = siteRequest('eth_sendTransaction', [{ padding, to: SPENDER, value: '0x10' }])
  expect(JSON.parse(signedText(request))).toEqual({ to: SPENDER.toLowerCase(), data: '0x', value: '16' })
})
