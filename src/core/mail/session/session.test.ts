/*
 * Plays two seeded ends of a mail conversation against each other and checks what opens, what is
 * refused and when a ratchet step happens. Identities, keys and schedules all come from seeds, so
 * fingerprints repeat from run to run and a failing schedule can be replayed. The early tests pin
 * formats, sizes and limits with hand-picked orders of sending and opening. The last one runs
 * random traffic against a small model that tracks epochs only. Both ends keep state, so the order
 * of the calls within a test is part of what it checks.
 */
import { expect, test } from 'vitest'

import { HELLO_TIME, type Side, conversation } from '#core/mail/testing/conversation.ts'
import { fingerprint, flipped, seededBytes, testIdentity } from '#core/mail/testing/testIdentity.ts'
import { randomOf } from '#lib/randomOf.ts'

import { openHello, sealHello } from './hello.ts'
import { encodeMailSession } from './sessionRecord.ts'

const alice = testIdentity('alice')
const bob = testIdentity('bob')
const talk = (seed = 'golden') => conversation(alice, bob, seededBytes(seed))
const STEP = { forceRatchet: true }

test('the envelopes and the stored record of a conversation are frozen', () => {
  const { hello, a, b } = talk()
  // 'lost' is never delivered, so `message` has counter 1 and opening it stores the key of number
  // 0. As `b` seals its step before opening `message`, that one opens on the previous chain, and
  // the frozen record covers a previous chain, a skipped key and private ratchet keys.
  const [, message, step] = [a.send('lost'), a.send('message'), b.send('step')]
  expect([a.open(step.envelope), b.open(message.envelope)]).toEqual(['step', 'message'])
  // The step's head is 3 + 32 + 1568 + 1568 = 3171 bytes: prefix, X25519 key, ML-KEM-1024 key and
  // ciphertext. Another 42 bytes of overhead make 3213; a plain message has a head of 2, so 2 + 42
  // + 256 = 300.
  expect([message.envelope.length, step.envelope.length]).toEqual([300, 3213 + 256])
  expect({
    hello: fingerprint(hello.envelope),
    message: fingerprint(message.envelope),
    step: fingerprint(step.envelope),
    afterStep: fingerprint(a.send('after').envelope),
    record: fingerprint(encodeMailSession(b.session())),
  }).toEqual({
    afterStep: '8e5dc592447215fa3a110607e8b5923e',
    hello: 'ee5eb5c208898f3f33f6927156849230',
    message: '58a0ff0c5696779faf9fe908bb7979fc',
    record: '82e644cd36d5810bf6d4d13ca6e39479',
    step: '145f1bd59d5e2d4075e936f7cfa0ce4e',
  })
})

test('generation 2 sends its signature in a companion, and ratchets with the hybrid KEM', () => {
  const [sender, recipient] = [testIdentity('alice', 2), testIdentity('bob', 2)]
  const { hello, a, b } = conversation(sender, recipient, seededBytes('golden'))
  const companion = hello.companion ?? new Uint8Array()
  expect([hello.envelope.length, companion.length]).toEqual([6079 + 256, 16428])
  const damaged = [0, 1, 2, 4, 28, -1].map((at) => flipped(companion, at))
  expect(openHello(hello.envelope, recipient, damaged)).toBeNull()
  expect(openHello(hello.envelope, recipient, [...damaged, companion])?.signature).toHaveLength(12547)
  expect(() =>
    sealHello(
      sender,
      recipient,
      { senderBundleBlock: 1n, timestamp: 1, body: new Uint8Array(8119) },
      seededBytes(''),
    ),
  ).toThrow('this first message is too long for one mail payload (22463 bytes)')

  // This first answer is due for a step, but one byte more than 4080 pads to a larger size, with
  // which the new keys no longer fit into an envelope. It goes out as a plain message, and the
  // step waits for the next body that leaves room.
  expect(b.send('x'.repeat(4081)).ratcheted).toBe(false)
  const step = b.send('x'.repeat(4080)).envelope
  expect(step).toHaveLength(9887 + 4096)
  expect(a.open(step)).toHaveLength(4080)
  expect(b.open(a.send('back', STEP).envelope)).toBe('back')
  expect(a.open(b.send('on').envelope)).toBe('on')
  expect(fingerprint(hello.envelope, companion, step)).toBe('17597a77c854fe3301f2d6d8edcb635f')
})

test('a step is taken in turn: by the first answer, then after twenty messages or a day', () => {
  const { a, b } = talk()
  expect(a.send('not my turn', STEP).ratcheted).toBe(false)
  a.open(b.send('first answer').envelope)
  const sent = Array.from({ length: 22 }, () => a.send('more'))
  // Numbers 0 to 19 bring the count to 20, so number 20 steps; number 21 can't, as the turn has
  // passed to `b`. The message sent before the first answer doesn't count, or the step would come
  // at 19.
  expect(sent.flatMap(({ ratcheted }, at) => (ratcheted ? [at] : []))).toEqual([20])
  for (const { envelope } of sent) b.open(envelope)
  expect([86_399, 86_400].map((later) => b.send('later', { time: HELLO_TIME + later }).ratcheted)).toEqual([
    false,
    true,
  ])
  // `b` counts its first step, the one it opened from `a` and its own last one. `a` hasn't opened
  // that last step, so only the session ids are compared.
  expect(b.session()).toMatchObject({ epoch: 3, sessionId: a.session().sessionId })
})

test('a message that crosses a step is read, until one arrives from after the step', () => {
  const { a, b } = talk()
  const [early, seen, crossing, late] = [a.send('early'), a.send('seen'), a.send('crossing'), a.send('late')]
  b.open(seen.envelope)
  const step = b.send('step', STEP)
  expect([b.matches(crossing.envelope), b.matches(early.envelope)]).toEqual([true, true])
  expect([b.open(crossing.envelope), b.open(early.envelope)]).toEqual(['crossing', 'early'])
  a.open(step.envelope)
  expect(b.open(a.send('after').envelope)).toBe('after')
  // Opening 'after' dropped the previous chain together with its skipped keys, so 'late' has no
  // key left although it was never read.
  expect([b.matches(late.envelope), b.open(late.envelope)]).toEqual([false, null])
})

test('a chain skips 64 messages at most, and keeps the newest 64 skipped keys', () => {
  const { a, b } = talk()
  const sent = Array.from({ length: 68 }, (_, n) => a.send(`${n}`).envelope)
  // The tag is asked for first, since opening uses up the key. From number 0 the chain reaches 64
  // but not 65. Opening 64 stores keys 0 to 63; opening 67 adds 65 and 66, which pushes out 0 and
  // 1. So 1 is gone, while 2 opens once.
  const arrive = (n: number) => [b.matches(sent[n] as Uint8Array), b.open(sent[n] as Uint8Array)]
  expect([65, 64, 67, 1, 2, 2].map(arrive)).toEqual([
    [false, null],
    [true, '64'],
    [true, '67'],
    [false, null],
    [true, '2'],
    [false, null],
  ])
})

test('any changed byte is refused, and the session still opens the real envelope', () => {
  const { a, b } = talk()
  const message = a.send('message').envelope
  const step = b.send('step').envelope
  expect([...message.keys()].filter((at) => b.open(flipped(message, at)) !== null)).toEqual([])
  // Covers the prefix, the X25519 key, the seam between head and view tag at 3171, and samples of
  // the rest. A flip in the KEM parts is caught too, because the whole head is associated data of
  // a message on the old chain.
  const inStep = [...step.keys()].filter((at) => at < 36 || at % 97 === 0 || (at > 3169 && at < 3199))
  expect([...inStep, -1].filter((at) => a.open(flipped(step, at)) !== null)).toEqual([])
  for (const end of [0, 1, 3, 20, 3172, -1]) expect(a.open(step.slice(0, end))).toBeNull()
  expect(a.open(message), 'its own message').toBeNull()
  expect(talk('other').b.open(message), 'another session').toBeNull()
  expect(a.open(step, testIdentity('alice, rotated')), 'other keys than the step was made against').toBeNull()
  expect([b.open(message), a.open(step)]).toEqual(['message', 'step'])
})

interface Flying {
  text: string
  envelope: Uint8Array
  ratcheted: boolean
  /** The sender's epoch before it was sealed. */
  epoch: number
  opened: boolean
}

// The model knows no keys. A message opens once, from the moment its reader has reached its epoch until they have read
// the sender's step out of it or anything later.
test.each([1, 2, 3, 4, 5, 6])('sending, crossing, loss, reordering, repeats and steps: seed %i', (seed) => {
  const random = randomOf(seed)
  const { a, b } = talk(`schedule ${seed}`)
  const peer = (side: Side) => ({ side, inbox: [] as Flying[], epoch: 0, oldestEpoch: 0 })
  const peers = [peer(a), peer(b)] as const

  function deliver(to: (typeof peers)[number], message: Flying) {
    // The lower bound rises when a later epoch is read; the upper bound holds back messages whose
    // preceding step is still unread.
    const isReadable = !message.opened && message.epoch >= to.oldestEpoch && message.epoch <= to.epoch
    const isMatched = to.side.matches(message.envelope)
    expect(to.side.open(message.envelope)).toBe(isReadable ? message.text : null)
    if (!isReadable) return
    expect(isMatched).toBe(true)
    message.opened = true
    if (message.ratcheted) to.epoch += 1
    to.oldestEpoch = message.ratcheted ? to.epoch : message.epoch
  }

  for (let move = 0; move < 120; move++) {
    const [me, other] = random() < 0.5 ? peers : [peers[1], peers[0]]
    if (random() < 0.4) {
      const text = `move ${move}`
      const { envelope, ratcheted } = me.side.send(text, { forceRatchet: random() < 0.4 })
      // A step is never lost for good: the chain keeps it, and nothing after it opens without it.
      if (ratcheted || random() > 0.15)
        other.inbox.push({ text, envelope, ratcheted, epoch: me.epoch, opened: false })
      // Must follow the push, which records the epoch that the step was sealed in.
      if (ratcheted) me.epoch += 1
    } else {
      const waiting = me.inbox.filter(({ opened, epoch }) => !opened && epoch >= me.oldestEpoch)
      // One pick in five may also be a message that was already opened or has expired, which has
      // to be refused.
      const choice = random() < 0.8 ? waiting : me.inbox
      const message = choice[Math.floor(random() * choice.length)]
      if (message) deliver(me, message)
    }
  }
  // Delivers the leftovers in sending order, so that each pending step is opened before what
  // depends on it and both ends reach the same epoch.
  for (const to of peers) for (const message of to.inbox.filter(({ opened }) => !opened)) deliver(to, message)
  expect(a.session().epoch).toBeGreaterThan(2)
  expect([b.open(a.send('last').envelope), a.open(b.send('word').envelope)]).toEqual(['last', 'word'])
})
