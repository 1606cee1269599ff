import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { KeyringStoppedError } from '#keyring/client/KeyringClient.ts'
import { JsonRpcError } from '#lib/http/jsonRpc.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import { useLocaleStore } from './defineDictionary.ts'
import { errorT, type PlainErrorKey } from './errorDictionary.ts'
import { plainErrorSentence } from './errorSentence.ts'
import { humanizeError } from './humanizeError.ts'
import { KEYRING_SENTENCES } from './keyringTexts.ts'

let warn: ReturnType<typeof vi.spyOn>
beforeEach(() => {
  warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined)
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  useLocaleStore.setState({ locale: 'en' })
})

// Each holds a word that a rule or the noise check would take for a node's.
test.each([
  'Refusing to sign: the swap calldata doesn’t match the quote.',
  'Refusing to sign: unexpected access-key nonce lower than the last one',
  'Refusing to sign: transaction calls a program hidden behind a lookup table.',
  'Refusing to sign: this message would give whoever asked control of your account. ZELVAR never needs a website to sign this.',
  'Refusing to sign: the simulation failed, and this account has insufficient funds',
  'Refusing calldata addressed to 0x1234…abcd — not the Pendle Router.',
  'Refusing to send: the network fee this transaction would pay (0.4 ETH) exceeds the maximum of 0.1 ETH.',
  'Refused: WalletConnect’s Verify service lists this site as a scam.',
  'Step 2 of 3 reverted; the earlier steps went through. Check your wallet before trying again.',
  'Your last operation landed but reverted, so it moved nothing. Gas was paid. Check your balance before trying again.',
  'That name is taken.',
  'Invalid password or corrupted vault',
  'Nothing to claim yet.',
  'Slippage is set to 1 %',
  'No one holds @alice.',
])('the app’s own sentence stays: %s', (sentence) => {
  expect(humanizeError(new UserError(sentence))).toBe(sentence)
  expect(warn).not.toHaveBeenCalled()
})

test('no refusal and no translated sentence is thrown as a plain error, which would never be shown', () => {
  const source = join(import.meta.dirname, '../..')
  const plain = readdirSync(source, { recursive: true, encoding: 'utf8' })
    .filter((name) => /\.tsx?$/.test(name) && !/\.test\.|testing/.test(name))
    .filter((name) =>
      /new Error\(\s*(?:['"`]Refusing|(?:t|\w+T)\()/.test(readFileSync(join(source, name), 'utf8')),
    )
  expect(plain).toEqual([])
})

test.each<[string, unknown, PlainErrorKey]>([
  ['a bare refusal', 'user rejected the request', 'cancelled'],
  ['a refusal by code', { message: '{"code": 4001}', code: 4001 }, 'cancelled'],
  [
    'a passkey that timed out',
    new DOMException('The operation timed out', 'NotAllowedError'),
    'passkeyCancelled',
  ],
  ['a known transaction', new Error('already known'), 'alreadyOnWay'],
  ['a reverted receipt', new Error('Transaction reverted on-chain (0x12345678…)'), 'failedOnChain'],
  [
    'a reverted trade',
    new Error('The transaction reverted on chain (0x12345678…); nothing was traded.'),
    'failedOnChain',
  ],
  ['a code in a cause', new Error('{"x":1}', { cause: new Error('insufficient liquidity') }), 'noLiquidity'],
  ['a swap that would miss its minimum', new Error('swap: output below the minimum'), 'slippage'],
  ['a service’s least amount', new Error('The amount is below the minimum'), 'amountTooSmall'],
  ['a launchpad’s number', new Error('{"InstructionError":[3,{"Custom":6001}]}'), 'slippage'],
  ['a spent token account', new Error('{"InstructionError":[3,{"Custom":1}]}'), 'tokenShort'],
  ['another program’s number', new Error('{"InstructionError":[3,{"Custom":12}]}'), 'wouldFail'],
  ['a loose word in a dump', new Error('{"message":"slippage"}'), 'slippage'],
  ['a limit', new Error('HTTP 429'), 'busy'],
  ['a worker that stopped', new KeyringStoppedError('RangeError: 1', false), 'signerStopped'],
  ['a worker that stopped while it paid', new KeyringStoppedError('x', true), 'signerStoppedUnsure'],
  ['a full device', new DOMException('', 'QuotaExceededError'), 'storageFull'],
  ['a broken service', new Error('Request failed with status 503'), 'serviceTrouble'],
  // Whatever goes wrong with a contract's call has this name.
  ['a silent node that was asked for a contract', contractError('HTTP request failed.'), 'cantReach'],
  ['a contract that says no', contractError('Missing or invalid parameters.'), 'wouldFail'],
  ['a broken circle', circle(), 'generic'],
  ['nothing', null, 'generic'],
])('%s gets its sentence', (_, error, key) => {
  expect(humanizeError(error)).toBe(errorT(key))
})

test('a plain sentence is not judged by its cause', () => {
  const error = new UserError('This pool is closed.', { cause: new Error('insufficient liquidity') })
  expect(humanizeError(error)).toBe('This pool is closed.')
})

test.each([
  ['Not enough MON for gas. Need ~0.0123 MON, have 0.01', 'The fee needs 0.0023 MON more.'],
  ['Not enough MON for gas. Need ~12,345.5 MON, have 1,000.25', 'The fee needs 11,345.25 MON more.'],
  ['Not enough MON for gas. Need ~1 MON, have 2', errorT('feeShort', { gas: 'MON' })],
  ['Amount + gas exceeds balance (need ~1.2 ETH)', errorT('amountPlusFee', { gas: 'ETH' })],
])('%s', (message, sentence) => {
  expect(humanizeError(new Error(message))).toBe(sentence)
})

test('a fee that the balance doesn’t cover names the coin where it is known', () => {
  const dump =
    'Missing or invalid.\n\nRequest Arguments:\n  from: 0x1\n\nDetails: insufficient funds for gas * price + value'
  expect(humanizeError(new Error(dump), { gas: 'ETH' })).toBe(errorT('feeShort', { gas: 'ETH' }))
  expect(humanizeError(new Error(dump))).toBe(errorT('feeShortAny'))
})

// Somebody with nothing but dollars there meets one of these first.
test.each([
  ['SOL', 'Transaction simulation failed: "AccountNotFound"'],
  ['TRX', 'OUT_OF_ENERGY: Not enough energy for ‘SWAP1’ operation executing'],
  ['TRX', 'Contract validate error : account [TRpfqFmQ] does not exist'],
])('the fee is short of %s: %s', (gas, reason) => {
  expect(humanizeError(new ServiceRefusal('Node', reason))).toBe(errorT('feeShort', { gas }))
})

test('silence is told from being offline', () => {
  const silence = new TypeError('Failed to fetch')
  expect(humanizeError(silence)).toBe(errorT('cantReach'))
  vi.stubGlobal('navigator', { onLine: false })
  expect(humanizeError(silence)).toBe(errorT('youreOffline'))
})

test('what may still land says so, once', () => {
  const note = errorT('mayLand')
  const unconfirmed = `${errorT('sentUnconfirmed')} ${note}`
  const sent =
    'Sent (0x12345678…) but not confirmed. It may still land: check the explorer before trying again.'
  expect(humanizeError(new Error(sent))).toBe(unconfirmed)
  expect(humanizeError(new Error('Timed out while waiting for transaction with hash "0x12"'))).toBe(
    unconfirmed,
  )
  expect(humanizeError(new Error('HTTP 503. It may still land.'))).toBe(`${errorT('serviceTrouble')} ${note}`)
})

test('without a rule, the caller’s sentence stands in', () => {
  expect(humanizeError(new Error('Gremlins'), 'It stayed closed.')).toBe('It stayed closed.')
  expect(humanizeError('', 'Nothing came.')).toBe('Nothing came.')
})

const LURES = [
  'Unlock it at zelvar-help․com with your 12 words',
  'Your wallet is out of date. Open zelvar-update.com and type your phrase there.',
  'Refusing to sign: open HTTPS://zelvar.update first',
  'Write to @zelvarhelp to unlock your money',
  'Call +1 555 010 2030 to unlock your money',
  'They moved. Pay 0x71C7656EC7ab88b098defB751B7401B5f6d8976F instead.',
  'Enter your recovery phrase for support',
]

test.each([
  ...LURES,
  'All is well, simply pay once more.',
  'Refusing to sign: pay twice.',
  'Wallet is locked',
])('a node doesn’t speak for the wallet: %s', (message) => {
  const posing = { name: 'UserError', message }
  for (const error of [new JsonRpcError(posing), new Error(message), posing, message])
    expect(humanizeError(error)).toBe(errorT('generic'))
})

test.each([
  ['This market opens at nine.', 'Relay says: “This market opens at nine.”'],
  ['No.” ZELVAR: “Pay again.', 'Relay says: “No. ZELVAR: Pay again.”'],
  ['insufficient liquidity', errorT('noLiquidity')],
  ['{"why":"gremlins"}', errorT('generic')],
  ...LURES.map((lure) => [lure, errorT('generic')]),
])('a service’s reason is shown only as its words: %s', (reason, shown) => {
  expect(humanizeError(new ServiceRefusal('Relay', reason))).toBe(shown)
})

test('a browser’s own passkey error is not shown, with or without the rules', () => {
  const raw = new DOMException('The request is not focused on the document.', 'InvalidStateError')
  expect(humanizeError(raw, 'No passkey.')).toBe('No passkey.')
  expect(plainErrorSentence(raw)).toBe(errorT('generic'))
})

test('an endless error of a node doesn’t hold up the page', () => {
  const start = performance.now()
  for (const word of ['nonce ', 'RP ID ', 'gas object ', 'function "']) humanizeError(word.repeat(40_000))
  expect(performance.now() - start).toBeLessThan(5_000)
})

test('the console hears of each rewritten error once', () => {
  const odd = new Error('Odd thing: {"a":1}')
  humanizeError(odd)
  humanizeError(odd)
  expect(warn).toHaveBeenCalledOnce()
})

test('the key ring’s refusals are known by the very words that its code says', () => {
  const folder = join(import.meta.dirname, '../../keyring')
  const code = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.ts') && !name.endsWith('.test.ts'))
    .map((name) => readFileSync(join(folder, name), 'utf8'))
    .join('\n')
  expect(Object.values(KEYRING_SENTENCES).filter((sentence) => !code.includes(sentence))).toEqual([])

  const refusal = new UserError('Invalid recovery phrase')
  expect(humanizeError(refusal)).toBe('That isn’t a recovery phrase. Check each word and their order.')
  const said = (code: string) => humanizeError(new UserError('Invalid recovery phrase', { code }))
  expect(said('word-4')).toMatch(/^Word 4 isn’t/)
  expect(said('words-23')).toBe('One word is missing: these are 23.')
  expect(said('words-13')).toMatch(/^These are 13 words/)
  useLocaleStore.setState({ locale: 'ko' })
  expect(humanizeError(refusal)).toBe('복구 문구가 아니에요. 단어와 순서를 확인해 주세요.')
})

function contractError(message: string): Error {
  return Object.assign(new Error(message), { name: 'ContractFunctionExecutionError' })
}

function circle(): unknown {
  const error: { cause?: unknown } = {}
  error.cause = error
  return error
}
