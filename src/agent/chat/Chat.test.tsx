/*
 * Drives the whole chat against a scripted backend and checks what the user sees, what the model
 * is sent and what is handed over as a proposal. Most tests mount it through open, type with ask
 * and then inspect the backend's sent list or the propose mock. The last two leave the chat out
 * and exercise the read-aloud hook and the proposal sentences directly.
 */
import 'fake-indexeddb/auto'
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { DEFAULT_AGENT_PERMISSIONS } from '#agent/prompt/permissions.ts'
import { scriptedBackend } from '#agent/testing/scriptedBackend.ts'
import { SlotsContext } from '#app/navigation/useSlot.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { monadTokens } from '#config/deployment/monadTokens.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { UnattendedMode } from '#orders/unattendedModes.ts'

import { Chat } from './Chat.tsx'
import { proposalSentence } from './proposalSentence.ts'
import { useReadAloud } from './useReadAloud.ts'

const swap = { tool: 'swap', from: 'MON', to: 'USDC', amount: '5' }
const send = { tool: 'send', token: 'MON', amount: '1', to: 'mira.eth' }
/**
 * Applies to the swap fixture but not to the payment, so one conversation holds both an unattended
 * card and one for review.
 */
const SWAPS: UnattendedMode = {
  who: 'autotrade',
  applies: ({ tool }) => tool === 'swap',
  load: vi.fn<() => never>(),
}

// Undone after each test, because fake timers or a stubbed speech API left behind would reach the
// tests that follow.
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Each reply answers one request, in order. Every dictate call passes a new object, so the same
 * text twice still arrives as a second dictation.
 */
function open(...replies: Parameters<typeof scriptedBackend>) {
  const backend = scriptedBackend(...replies)
  const propose = vi.fn<() => void>()
  const chat = (dictation?: { text: string }) => (
    <SlotsContext value={{ unattendedModes: [SWAPS] }}>
      <Chat
        model={{ choice: { kind: 'local', model: 'loaded' }, backend }}
        briefing={{ account: null, homeBase: 'MON', permissions: DEFAULT_AGENT_PERMISSIONS, facts: [] }}
        account={{} as WalletAccount}
        portfolio={undefined}
        dictation={dictation}
        proposeFromAgent={propose}
        onChangeModel={vi.fn<() => never>()}
        onOpenReceipts={undefined}
      />
    </SlotsContext>
  )
  const { rerender } = render(chat())
  return { backend, propose, dictate: (text: string) => rerender(chat({ text })) }
}

const field = () => screen.getByLabelText<HTMLTextAreaElement>('Ask the agent')

async function ask(question: string) {
  await screen.findByRole('button', { name: 'Send' })
  fireEvent.change(field(), { target: { value: question } })
  fireEvent.keyDown(field(), { key: 'Enter' })
}

test('an unattended card runs once; one for review can be pressed again, with its own question', async () => {
  // One reply wraps its call in prose and a fence, the other is bare JSON; both have to become
  // cards.
  const { backend, propose } = open(`Sure. \`\`\`json${JSON.stringify(send)}\`\`\``, JSON.stringify(swap))
  await ask('pay mira.eth')
  await ask('swap five')
  await confirmReview('Run now with 5 MON')
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Handed over to run' }).disabled).toBe(true)
  await confirmReview('Review the payment')
  await confirmReview('Review the payment')
  // The payment is pressed after the swap question was asked, yet its receipt must carry the
  // question before its own card, not the latest one.
  expect(propose.mock.calls).toMatchObject([
    [swap, { provider: 'local', model: 'loaded', prompt: 'swap five' }],
    [send, { prompt: 'pay mira.eth' }],
    [send, { prompt: 'pay mira.eth' }],
  ])
  screen.getByText('Sure.')
  // The slice skips the system message. The first answer held a proposal and is therefore left
  // out, so the model gets just the two questions.
  expect(backend.sent[1]?.slice(1).map(({ content }) => content)).toEqual(['pay mira.eth', 'swap five'])
})

test('the conversation goes on after a stop and after an error', async () => {
  const { backend } = open(null, new Error('boom'), 'Fine.')
  await ask('one')
  // Stop is pressed only after the request has reached the backend, so that a running answer is
  // interrupted and not one yet to start.
  await waitFor(() => expect(backend.sent).toHaveLength(1))
  fireEvent.click(screen.getByRole('button', { name: 'Stop' }))
  await screen.findByText('Stopped.')
  await ask('two')
  await screen.findByText(/^The model didn’t answer/)
  await ask('three')
  await screen.findByText('Fine.')
  // Neither the stopped nor the failed answer may go back to the model as an empty message.
  expect(backend.sent[2]?.map(({ content }) => content)).not.toContain('')
})

test('an address that only the model knows is marked, also in bold or with blanks in it', async () => {
  const [thief, mine] = [`0x${'66'.repeat(20)}`, `0x${'1a'.repeat(20)}`]
  // Puts a blank after every six characters, so the address begins 0x6666 666666 and a plain
  // search for 42 characters in a row would miss it.
  const spaced = thief.replace(/(.{6})/g, '$1 ')
  open(`Your address is **${thief}**.`, `It is ${spaced}`, `You wrote ${mine}; AUSD is ${monadTokens.AUSD}.`)
  const marks = () => screen.queryAllByText(/^0x6666…6666 isn’t yours/).length
  await ask('What is my address?')
  await waitFor(() => expect(marks()).toBe(1))
  await ask('Again?')
  await waitFor(() => expect(marks()).toBe(2))
  await ask(`And ${mine}?`)
  await screen.findByText(/^You wrote/)
  // Still two: the third answer adds no mark, since the user typed one of its addresses and the
  // other is a known token.
  expect(screen.getAllByText(/isn’t yours/)).toHaveLength(2)
})

test('a recovery phrase reaches no model, not even in two halves', async () => {
  const { backend } = open('Go on.', 'Fine.')
  // Six words. The second message drops one of them and adds another, which makes six again, so
  // only the two messages together form a phrase of twelve words.
  const half = 'abandon '.repeat(6)
  await ask(half)
  await screen.findByText('Go on.')
  await ask(`${half.slice(8)}about`)
  await screen.findByText(/^That looks like a recovery phrase/)
  await ask('Is it safe?')
  await screen.findByText('Fine.')
  // Three messages were written but two requests went out, and the one after the refusal must not
  // carry the refused text along.
  expect(backend.sent).toHaveLength(2)
  expect(JSON.stringify(backend.sent)).not.toContain('abandon about')
})

test('a dictation replaces what is written and sends nothing', () => {
  const { backend, dictate } = open()
  dictate('hello')
  fireEvent.change(field(), { target: { value: 'typed' } })
  dictate('hello')
  expect([field().value, backend.sent]).toEqual(['hello', []])
})

test('the cap of a trade refuses 0, ends at 250, and stays in sight until it is taken away', async () => {
  open()
  const details = screen.getByText('What the agent may do').closest('details') as HTMLDetailsElement
  details.open = true
  // The fold renders its content only once its state is open, and that state follows the toggle
  // event.
  fireEvent(details, new Event('toggle'))
  const autoTrade = await screen.findByText('Auto-trade from the main wallet')
  fireEvent.click(autoTrade)
  const cap = await screen.findByLabelText<HTMLInputElement>('Per trade, USD')
  // 400 is stored as 250; 0 is ignored and leaves that value in place. After the blur the field
  // drops the typed 0 and shows 250 again.
  for (const value of ['400', '0']) fireEvent.change(cap, { target: { value } })
  fireEvent.blur(cap)
  await act(() => useSettingsStore.getState().update({}))
  expect([useSettingsStore.getState().agent.maxTradeUsd, cap.value]).toEqual([250, '250'])
  // With auto-trade off the daily cap goes, while the cap per trade stays because a number is
  // still stored for it.
  fireEvent.click(autoTrade)
  await waitFor(() => expect(screen.queryByLabelText('Per day, USD')).toBeNull())
  expect(cap.isConnected).toBe(true)
  fireEvent.click(screen.getByText('No limit'))
  await waitFor(() => expect(cap.isConnected).toBe(false))
  expect(useSettingsStore.getState().agent.maxTradeUsd).toBeNull()
})

test('an answer is spoken once it is still, once, and falls silent when switched off', () => {
  vi.useFakeTimers()
  const heard: string[] = []
  vi.stubGlobal('speechSynthesis', {
    speak: ({ text }: { text: string }) => heard.push(text),
    cancel: () => heard.push('|'),
  })
  // When a constructor returns an object, new yields that object, so speak receives a plain one
  // with the text.
  vi.stubGlobal('SpeechSynthesisUtterance', function (text: string) {
    return { text }
  })
  const { rerender } = renderHook(({ text, on }) => useReadAloud(text, on), {
    initialProps: { text: '', on: true },
  })
  // The first text is replaced one millisecond before the 900 it needs and is never spoken. The
  // second stands long enough and is read without its asterisks. Coming back after an empty text,
  // it isn't read again.
  for (const [text, ms] of [
    ['You', 899],
    ['You have **5**', 900],
    ['', 900],
    ['You have **5**', 900],
  ] as const) {
    rerender({ text, on: true })
    vi.advanceTimersByTime(ms)
  }
  rerender({ text: 'More', on: false })
  vi.advanceTimersByTime(900)
  expect(heard).toEqual(['|', 'You have 5', '|'])
})

// Missing fields shape the sentence: a sale without an amount reads as all, while a swap without
// one just names the two tokens.
test.each<[AgentAction, string]>([
  [{ tool: 'sell', token: 'ETH' }, 'Sell all ETH'],
  [{ tool: 'swap', from: 'MON', to: 'USDC' }, 'Swap MON for USDC'],
  [
    { tool: 'pay', amount: '$5', to: 'mira.eth', chain: 'base', memo: 'tea' },
    'Pay $5 to mira.eth on base · tea',
  ],
  [
    { tool: 'protect_position', stop: '2', trailing: '5%' },
    'Protect your position: stop at 2, trailing stop 5%',
  ],
  [
    { tool: 'set_rule', kind: 'dca', token: 'MON', amount: '9', pay: 'USDC', interval: '1d', runs: '4' },
    'Set a dca rule for MON · 9 USDC every 1d × 4',
  ],
  [{ tool: 'lend', action: 'repay', asset: 'USDC' }, 'Repay USDC on Aave / Morpho'],
])('%o reads "%s"', (action, sentence) => expect(proposalSentence(action)).toBe(sentence))
