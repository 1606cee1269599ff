/*
 * Keeps one conversation in React state and runs its turns against a backend. send appends the
 * question and an empty answer, streams text into that last place, then puts the finished message
 * there. stop aborts the running turn through a shared ref.
 */
import { useEffect, useRef, useState } from 'react'

import type { ReadyModel } from '#agent/picker/modelChoice.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'

import { type AgentChatMessage, answer, type Briefing, withoutCall } from './conversation.ts'
import { chatT as t } from './texts.ts'

const said = (text: string): AgentChatMessage => ({ role: 'assistant', text })

/** One turn at a time. While it runs, the last message is its answer. */
export function useConversation({ backend, greeting }: ReadyModel, briefing: Briefing) {
  const [messages, setMessages] = useState<readonly AgentChatMessage[]>(greeting ? [said(greeting)] : [])
  const [running, setRunning] = useState(false)
  const turn = useRef<AbortController>(undefined)
  const stop = () => turn.current?.abort()
  useEffect(() => () => turn.current?.abort(), [])

  const send = async (question: string) => {
    // The ref changes at once, while `running` waits for a render, so a second quick press is
    // stopped here.
    if (turn.current) return
    const { signal } = (turn.current = new AbortController())
    const asked = [...messages, { role: 'user', text: question } as const]
    // An earlier card may be spent meanwhile, so only the answer is replaced.
    const show = (message: AgentChatMessage) => setMessages((all) => all.with(asked.length, message))
    setMessages([...asked, said('')])
    setRunning(true)
    try {
      const onText = (text: string) => show(said(withoutCall(text)))
      const { text, action, used } = await answer(backend, briefing, asked, { signal, onText })
      // The whole text is kept when a finished turn gives no action. Words may stay empty only
      // beside an action.
      const words = action || signal.aborted ? withoutCall(text) : text.trim()
      const instead = signal.aborted ? t('tab.stopped') : '…'
      show({ ...said(action ? words : words || instead), action, used })
    } catch (error) {
      setMessages((all) => [
        ...all.filter(({ text }, at) => at < asked.length || text !== ''),
        said(humanizeError(error, t('tab.wentWrong'))),
      ])
    }
    turn.current = undefined
    setRunning(false)
  }

  const spend = (at: number) =>
    setMessages((all) => all.map((message, index) => (index === at ? { ...message, spent: true } : message)))
  return { messages, running, send, stop, spend }
}
