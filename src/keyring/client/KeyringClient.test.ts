import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import type { KeyringReply, KeyringRequest } from '#keyring/protocol.ts'

import { keyringOver } from './keyringOver.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A client whose worker answers when the test says so. */
function open() {
  const sent: KeyringRequest[] = []
  let reply: (reply: KeyringReply) => void = () => undefined
  let failed: (message?: string) => void = () => undefined
  const keyring = keyringOver((heard) => {
    ;({ reply, failed } = heard)
    return (request) => void sent.push(request)
  })
  const named = keyring as unknown as Record<string, (...args: unknown[]) => Promise<unknown>>
  const call = (name: string, ...args: unknown[]) => {
    const answer = (named[name] as (...args: unknown[]) => Promise<unknown>)(...args)
    answer.catch(() => undefined)
    return answer
  }
  return {
    keyring,
    sent,
    call,
    reply: (answer: KeyringReply) => reply(answer),
    fail: (message?: string) => failed(message),
    settle: () => vi.advanceTimersByTimeAsync(0),
  }
}

test('each answer finds its caller, in any order, and one that nobody waits for changes nothing', async () => {
  const { call, reply, sent, settle } = open()
  const [first, second, third] = [call('state'), call('unlock', 'password'), call('lock')]
  await settle()
  expect(sent).toEqual([
    { id: 1, method: 'state', args: [] },
    { id: 2, method: 'unlock', args: ['password'] },
    { id: 3, method: 'lock', args: [] },
  ])
  reply({ id: 9, ok: true })
  reply({ id: 3, ok: false, error: '' })
  reply({ id: 2, ok: false, error: 'Invalid password' })
  reply({ id: 1, ok: true, result: 'one' })
  reply({ id: 1, ok: true, result: 'two' })
  await expect(first).resolves.toBe('one')
  await expect(second).rejects.toThrow('Invalid password')
  await expect(third).rejects.toThrow('keyring error')
})

test.each([
  ['signPersonalMessage', true],
  ['revealMnemonic', true],
  ['sealPortable', true],
  ['signMonero', true],
  ['signMailHandleTx', true],
  ['confirmPassword', false],
  ['mailSignTx', false],
  ['getMoneroViewCredentials', false],
])('%s is held back by the gate: %s', async (method, held) => {
  const { keyring, call, sent, settle } = open()
  keyring.guardSigning(() => Promise.reject(new Error('Not confirmed')))
  let told = 'nothing yet'
  call(method).catch((error: unknown) => {
    told = String(error)
  })
  await settle()
  expect(sent.map(({ id }) => id)).toEqual(held ? [] : [1])
  expect(told).toBe(held ? 'Error: Not confirmed' : 'nothing yet')
  expect(keyring.signingRecently()).toBe(false)
})

test.each([
  ['signEvmTransaction', true],
  ['signAuthorization', true],
  ['agentSessionSignTransaction', true],
  ['relayMonero', true],
  ['signPersonalMessage', false],
])('%s counts as signing, and for half a minute after: %s', async (method, counts) => {
  const { keyring, call, reply, settle } = open()
  expect(keyring.signingRecently()).toBe(false)
  void call(method)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(keyring.signingRecently()).toBe(counts)
  reply({ id: 1, ok: false, error: 'refused' })
  await settle()
  await vi.advanceTimersByTimeAsync(29_999)
  expect(keyring.signingRecently()).toBe(counts)
  await vi.advanceTimersByTimeAsync(1)
  expect(keyring.signingRecently()).toBe(false)
})

test('a signature that takes too long is given up, and its late answer is not used', async () => {
  const { call, reply } = open()
  const answer = call('signPqUserOp')
  await vi.advanceTimersByTimeAsync(120_000)
  reply({ id: 1, ok: true, result: 'late' })
  await expect(answer).rejects.toThrow('Signing took too long and was stopped. Nothing was sent. Try again.')
})

test('a stopped worker fails whoever waits, and says "nothing was sent" only where that is sure', async () => {
  const { call, reply, fail, sent, settle } = open()
  void call('state')
  await settle()
  reply({ id: 1, ok: true })
  const [signing, paying] = [call('signEvmTransaction'), call('relayMonero')]
  await settle()
  fail('out of memory')
  await expect(signing).rejects.toThrow(
    'The signing worker stopped (out of memory). Nothing was sent. Reload the app and try again.',
  )
  await expect(paying).rejects.toMatchObject({
    code: 'keyring-stopped',
    mayHaveSent: true,
    message: expect.stringContaining('may have been sent'),
  })
  void call('state')
  await settle()
  expect(sent.at(-1)).toMatchObject({ id: 4, method: 'state' })
})

test('a worker that could not start fails every call at once', async () => {
  const { call, fail, sent, settle } = open()
  const first = call('state')
  await settle()
  fail()
  const refusal = 'The signing worker stopped. Nothing was sent. Reload the app and try again.'
  await expect(first).rejects.toThrow(refusal)
  await expect(call('state')).rejects.toThrow(refusal)
  expect(sent).toHaveLength(1)

  const blocked = keyringOver(() => {
    throw new Error('Workers are blocked')
  })
  await expect(blocked.state()).rejects.toThrow('The signing worker stopped (Workers are blocked).')
})
