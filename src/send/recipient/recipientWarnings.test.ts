import { expect, test } from 'vitest'

import { mergeWarnings, recipientCodes } from './recipientWarnings.ts'

const OWN = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const SECOND = '0x8ba1f109551bD432803012645Ac136ddd64DBA72'
const PAID = '0x1111aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa2222'
const MIRA = '0x3333bbbbbbbbbbbbbbbbbbbbbbbbbbbbbbbb4444'
const SOL = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV'
const known = {
  own: [OWN],
  wallet: [OWN, SECOND],
  recents: [PAID, SOL],
  contacts: [{ address: MIRA }],
}

test.each([
  ['nothing typed', ' ', []],
  ['the own address in other letters', ` ${OWN.toLowerCase()} `, ['self-send']],
  ['another account of the wallet', SECOND, ['new-recipient']],
  ['someone paid before', PAID.toUpperCase(), []],
  ['a contact', MIRA, ['known-contact']],
  ['a stranger', '0x5555cccccccccccccccccccccccccccccccc6666', ['new-recipient']],
  [
    'the ends of someone paid before',
    '0x1111ddddddddddddddddddddddddddddddaa2222',
    ['lookalike', 'new-recipient'],
  ],
  [
    'the ends of the own address',
    '0x71C7000000000000000000000000000000d8976F',
    ['lookalike', 'new-recipient'],
  ],
  ['a Solana address with one letter in other case', SOL.replace('scszY', 'scSzY'), ['lookalike']],
  ['a text too short to compare', '0x1111a2222', ['new-recipient']],
])('%s', (_, to, codes) => {
  expect(recipientCodes(to, known)).toEqual(codes)
})

test('the prepared transfer has the last word, and a look-alike the first', () => {
  const line = (code: string, by: string) => ({ code, by })
  const merged = mergeWarnings(
    [line('lookalike', 'check'), line('new-recipient', 'check'), line('known-contact', 'check')],
    [line('self-send', 'transfer'), line('new-recipient', 'transfer')],
  )
  expect(merged.map(({ code, by }) => `${code} ${by}`)).toEqual([
    'lookalike check',
    'self-send transfer',
    'new-recipient transfer',
    'known-contact check',
  ])
})
