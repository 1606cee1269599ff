import { expect, test, vi } from 'vitest'

import { chainNodes } from '#config/deployment/chainNodes.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { agreedAnswer } from './agreedAnswer.ts'
import { findXrpTx } from './xrp/xrpClient.ts'

type Answer = string | null | Error

/** Each node's answers, the last of them for good. */
async function ask(answers: Readonly<Record<string, readonly Answer[]>>) {
  vi.useFakeTimers()
  const asked = new Map<string, number>()
  const startedAt = Date.now()
  const settled = agreedAnswer(Object.keys(answers), async (node) => {
    const times = asked.get(node) ?? 0
    asked.set(node, times + 1)
    const own = answers[node] ?? []
    const answer = own[Math.min(times, own.length - 1)] ?? null
    if (answer === 'silent') return new Promise<never>(() => {})
    if (answer instanceof Error) throw answer
    return answer
  }).then(
    (answer) => ({ answer, afterMs: Date.now() - startedAt }),
    (error: { code?: string; message: string }) => ({ refused: error.code ?? error.message }),
  )
  await vi.advanceTimersByTimeAsync(20_000)
  vi.useRealTimers()
  return settled
}

test.each<[string, Readonly<Record<string, readonly Answer[]>>, object]>([
  [
    'two that agree don’t wait for a silent third',
    { a: ['silent'], b: ['x'], c: ['x'] },
    { answer: 'x', afterMs: 0 },
  ],
  ['a liar among three changes nothing', { a: ['thief'], b: ['x'], c: ['x'] }, { answer: 'x', afterMs: 0 }],
  ['nor does one that names somebody who has none', { a: ['thief'], b: [null], c: [null] }, { answer: null }],
  ['one that lags is asked again', { a: ['x'], b: [null, 'x'] }, { answer: 'x', afterMs: 1500 }],
  ['two that go on differing decide nothing', { a: ['x'], b: ['thief'] }, { refused: 'nodes-disagree' }],
  ['the only one that answers is believed', { a: ['x'], b: [new Error('down')] }, { answer: 'x' }],
  ['nobody answers', { a: [new Error('down')], b: [new Error('off')] }, { refused: 'down' }],
])('%s', async (_, answers, result) => {
  expect(await ask(answers)).toMatchObject(result)
})

test.each([
  ['one server', ['tecPATH_DRY', 'tesSUCCESS', 'tesSUCCESS'], 'done'],
  ['every server', ['tecPATH_DRY', 'tecPATH_DRY', 'tecPATH_DRY'], 'reverted'],
])('a payment that %s calls failed', async (_, results, is) => {
  const answerOf = (url: string) => results[chainNodes.xrp.indexOf(url)]
  const fetch = async (url: string) =>
    Response.json({ result: { validated: true, meta: { TransactionResult: answerOf(url) } } })
  expect(await findXrpTx('A1', undefined, fetch as Fetch)).toMatchObject({ is })
})
