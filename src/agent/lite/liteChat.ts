/*
 * Builds the chat of the light page from plain DOM nodes and keeps its state in the closure of
 * liteChat. load readies the backend, greets and opens the form; a submit then runs ask and send,
 * which stream the answer into the log through show and draw. A message and its node share one
 * index, so an answer can be redrawn in place. An answer with an action gets a card whose button
 * stores the proposal and leaves for the wallet.
 */
import type { AgentBackend } from '#agent/backend/agentBackend.ts'
import { isOutOfMemory } from '#agent/backend/local/loadFailures.ts'
import { DUSKEL } from '#agent/backend/local/localModels.ts'
import {
  type AgentChatMessage,
  answer,
  type Briefing,
  receiptMetaOf,
  withoutCall,
} from '#agent/chat/conversation.ts'
import { addressesIn, isTyped } from '#agent/turn/namedAddresses.ts'
import type { TurnResult } from '#agent/turn/runTurn.ts'
import { agentKeys } from '#config/storageKeys/agent.ts'
import { plainField } from '#app/ui/plainField.ts'
import { AGENT_TOOLS, isAgentTool } from '#core/agent/agentTools.ts'
import { attempt } from '#lib/attempt.ts'
import { shortAddress } from '#lib/format/address.ts'

import { button, card, element, messageOf } from './element.ts'
import { writeAgentLiteProposal } from './handOff.ts'

const READY =
  "Ready. Ask about your holdings, a token, or what you want to do — I'll prepare it for you to review in the wallet."

/** The light page under its head: the status card, the conversation and the place to write. */
export function liteChat(briefing: Briefing, backend: AgentBackend, toWallet: () => void): Node[] {
  // The mode is read from the wording of the facts: 'Autopilot is ON: …' matches, 'Autopilot is
  // off' doesn't. Whoever rewords those sentences must adapt this pattern, or the button and its
  // note go wrong.
  const isAuto = briefing.facts.some((fact) => /auto-trade is on|autopilot is on/i.test(fact))
  const messages: AgentChatMessage[] = []
  const status = Object.assign(card(), { role: 'status' })
  const log = element('div', { role: 'log' })
  const talk = element('div', { className: 'z-talk', tabIndex: 0 }, log)
  const { field, read } = plainField({ placeholder: 'Starting…', ariaLabel: 'Ask the agent' })
  const sendButton = element('button', { className: 'z-btn z-btn--primary' }, 'Send')
  const form = element(
    'form',
    { className: 'z-write' },
    element('div', { className: 'z-input' }, field),
    sendButton,
  )

  // Field and button change together. The submit handler takes the field's disabled state as the
  // sign that a turn or a load is running.
  const setOpen = (open: boolean) => (field.disabled = sendButton.disabled = !open)

  // `at` is either an index already drawn, whose node is replaced, or the next free one, which is
  // appended. A gap would part the indexes of messages and log.
  function show(at: number, message: AgentChatMessage): void {
    messages[at] = message
    const drawn = draw(message, at)
    if (log.children[at]) log.children[at].replaceWith(drawn)
    else log.append(drawn)
    // In a reversed column 0 is the end.
    talk.scrollTop = 0
  }

  function draw({ role, text, action }: AgentChatMessage, at: number): HTMLElement {
    const className = role === 'user' ? 'z-bubble z-bubble--mine' : 'z-answer'
    const drawn = element('div', { className }, element('p', { dir: 'auto' }, text || '…'))
    // Earlier answers of the model don't make an address known; only the account and the person's
    // own messages do. show stores a message before it is drawn, so an address the person has just
    // typed counts already.
    const typed = messages.flatMap((message) => (message.role === 'user' ? message.text : []))
    const known = [JSON.stringify(briefing.account), ...typed]
    for (const address of addressesIn(text).filter((one) => !isTyped(one, known)))
      drawn.append(
        element(
          'p',
          { className: 'z-note' },
          `Only the model says whose ${shortAddress(address)} is. Don’t pay there because of it.`,
        ),
      )
    if (!action) return drawn
    const handOver = () => {
      const meta = receiptMetaOf({ provider: 'local', model: DUSKEL }, briefing.permissions, messages, at)
      // The page is left only once the proposal is stored, because the wallet has no other way to
      // get it from here.
      if (writeAgentLiteProposal(action, meta)) return toWallet()
      status.replaceChildren(
        'This browser would not keep the proposal for the wallet. Go back and ask there instead.',
      )
    }
    const { tool, ...values } = action
    // Underscores are for the code only: 'protect_position' reads 'protect position'.
    const note = `The wallet opens, you unlock it, and this ${tool.replaceAll('_', ' ')} is ready to review${isAuto ? ' — or runs within your auto-trade limits' : ''}.`
    const proposal = element(
      'div',
      { className: 'z-pane z-proposal' },
      // In auto mode this is the only sight of what would run.
      element(
        'p',
        {},
        Object.entries(values)
          .map(([name, value]) => `${name}: ${value}`)
          .join(' · '),
      ),
      button(
        isAuto ? '⚡ Run in wallet, no review →' : 'Continue in wallet →',
        handOver,
        'z-btn z-btn--primary',
      ),
      element('p', { className: 'z-note' }, note),
    )
    if (isAuto) proposal.dataset['tone'] = 'wait'
    drawn.append(proposal)
    return drawn
  }

  async function load(): Promise<void> {
    // Set before the heavy work, since a page that runs out of memory gets no chance to write
    // anything. Storage that refuses only costs the warning at the next start.
    attempt(() => sessionStorage.setItem(agentKeys.liteLoading, String(Date.now())))
    status.replaceChildren('Loading DUSKEL… the first time downloads ~0.2 GB, then it is cached.')
    try {
      // A fraction of 0.42 adds '(42%)'; at 0 and 1 the text stands alone.
      await backend.ensureReady((fraction, text) =>
        status.replaceChildren(
          fraction > 0 && fraction < 1 ? `${text} (${Math.round(fraction * 100)}%)` : text,
        ),
      )
      status.replaceChildren()
      // The greeting takes index 0 only after a successful load, so a retry doesn't add a second
      // one.
      show(0, { role: 'assistant', text: READY })
      field.placeholder = 'Ask the agent…'
      setOpen(true)
    } catch (error) {
      status.replaceChildren(
        isOutOfMemory(error)
          ? 'iOS would not give DUSKEL enough memory. Close other apps and try again, or use a cloud model from the wallet.'
          : `The agent could not start: ${messageOf(error).slice(0, 200)}`,
      )
    }
    attempt(() => sessionStorage.removeItem(agentKeys.liteLoading))
  }

  async function ask(): Promise<void> {
    const question = await read(messages.flatMap(({ role, text }) => (role === 'user' ? [text] : [])))
    if (question !== '') await send(question)
  }

  async function send(question: string): Promise<void> {
    setOpen(false)
    field.value = ''
    show(messages.length, { role: 'user', text: question })
    // A copy that ends with the question, so its length is the answer's index: after the greeting
    // and a first question that is 2. Every later show of this turn writes there.
    const asked = [...messages]
    const onText = (text: string) => show(asked.length, { role: 'assistant', text: withoutCall(text) })
    // Draws the answer's place at once, as '…', before the first words arrive.
    onText('')
    try {
      const result = await answer(backend, briefing, asked, { onText })
      show(asked.length, { role: 'assistant', text: wordsOf(result), action: result.action })
    } catch (error) {
      // Replaces whatever had been streamed so far with the error.
      onText(`Something went wrong: ${messageOf(error).slice(0, 200)}`)
    }
    // Must come before focus, because a disabled field can't take it.
    setOpen(true)
    field.focus()
  }

  form.addEventListener('submit', (event) => {
    // Without this the browser would submit the form itself and reload the page, losing the
    // conversation and the loaded model.
    event.preventDefault()
    if (!field.disabled) void ask()
  })
  setOpen(false)
  // The marker outlives only a page that the system ended while it loaded.
  if (attempt(() => sessionStorage.getItem(agentKeys.liteLoading)))
    status.append(
      'The last start was stopped by iOS for memory. Close other apps, then try again — or go back and use a cloud model.',
      button('Try again', load),
    )
  else void load()
  return [status, talk, form]
}

/**
 * Picks the words beside a finished turn. When the text was nothing but a call, an action brings
 * the summary of its tool; without an action the raw text is shown, so the person still sees what
 * came.
 */
function wordsOf({ text, action }: TurnResult): string {
  const words = withoutCall(text)
  if (words || !action) return words || text || '…'
  return isAgentTool(action.tool) ? AGENT_TOOLS[action.tool].summary : 'Here is a proposal.'
}
