import { expect, test, vi } from 'vitest'

import { type Outcome, type Progress, type Settled, unsent } from './outcome.ts'
import { type JobOutcome, type JobStep, runJob } from './runJob.ts'

const done = (hash: string): Settled => ({ is: 'done', hash })
const refused = unsent(new Error('refused'))
const reverted: Settled = { is: 'reverted', hash: 'r', error: new Error('reverted') }
const unsureThen = (later: Settled): Outcome => ({
  is: 'unsure',
  hash: 'u',
  pending: false,
  error: new Error('silence'),
  checkStatus: async () => later,
})

/** A step that gives these answers in turn, and throws the errors among them. */
function stepOf(label: string, ...answers: (Outcome | Error | undefined)[]) {
  const send = vi.fn<JobStep['send']>(async () => {
    const answer = answers.shift()
    if (answer instanceof Error) throw answer
    return answer
  })
  return { label, leaves: `after ${label}`, send }
}

const settle = async (outcome: JobOutcome) => (outcome.is === 'unsure' ? outcome.checkStatus() : outcome)

test.each<[string, Outcome | undefined, Outcome | Error, object]>([
  ['both land', done('a'), done('b'), { is: 'done', hash: 'b' }],
  ['the first is refused', refused, done('b'), { is: 'unsent' }],
  ['the first is skipped, the second reverts', undefined, reverted, { is: 'reverted', hash: 'r' }],
  ['the second throws', done('a'), new Error('no quote'), { is: 'partial', hash: 'a', leaves: 'after one' }],
  ['the second reverts', done('a'), reverted, { is: 'partial', error: { fate: 'partial' } }],
  ['the first lands late', unsureThen(done('a')), done('b'), { is: 'partial', hash: 'a' }],
  ['the second lands late', done('a'), unsureThen(done('c')), { is: 'done', hash: 'c' }],
  ['the second expires', done('a'), unsureThen(refused), { is: 'partial', hash: 'a' }],
])('a job of two steps where %s', async (_, first, second, expected) => {
  expect(await settle(await runJob([stepOf('one', first), stepOf('two', second)]))).toMatchObject(expected)
})

test('however often it is confirmed, checked and resumed, no step is sent again once it has landed', async () => {
  const steps = [stepOf('one', unsureThen(done('a'))), stepOf('two', refused, done('b'))]
  const intent = {}
  const resume = (outcome: JobOutcome | undefined) =>
    outcome?.is === 'partial' ? outcome.resume() : Promise.reject(new Error(outcome?.is))
  const started = await Promise.all([runJob(steps, { intent }), runJob(steps, { intent })])
  const paused = await Promise.all(started.map(settle))
  const failed = await Promise.all(paused.map(resume))
  const ended = await Promise.all(failed.map(resume))
  expect(ended).toMatchObject([{ steps: [{ hash: 'a' }, { hash: 'b' }] }, { is: 'done' }])
  expect(steps.map(({ send }) => send.mock.calls.length)).toEqual([1, 2])
})

test('the person may leave only during the last step', async () => {
  const heard: Progress[] = []
  const recorded = (hash: string): JobStep => ({
    label: hash,
    send: async (onProgress) => {
      onProgress({ hash, recorded: true })
      return done(hash)
    },
  })
  await runJob([recorded('a'), recorded('b')], { onProgress: (progress) => heard.push(progress) })
  expect(heard.filter((one) => one.recorded).map(({ hash }) => hash)).toEqual(['b'])
})
