import './talk.css'

import { useEffect, useRef, useState, type ReactNode } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { prefersReducedMotion } from '#app/ui/motion/prefersReducedMotion.ts'

import { useTalkPartsT } from './texts.ts'

const PORTION = 50

interface ConversationProps<Message> {
  label: string
  /** Oldest first. */
  messages: readonly Message[]
  /** Draws one message, with its key. */
  children: (message: Message, at: number) => ReactNode
  /** Stands there before the first message. */
  empty?: ReactNode
  /** Stands under the last message, and scrolls with it. */
  after?: ReactNode
}

/**
 * The messages of a `TalkPage`. It opens at the end with the newest few, however many there are, draws older ones as
 * the person scrolls back, and returns to the end when a message joins. Give each conversation its own `key`.
 */
export function Conversation<Message>({ empty, ...talk }: ConversationProps<Message>) {
  if (talk.messages.length > 0) return <Messages {...talk} />
  return (
    <div className="z-talk">
      <div>
        {empty}
        {talk.after}
      </div>
    </div>
  )
}

function Messages<Message>({ label, messages, children, after }: ConversationProps<Message>) {
  const t = useTalkPartsT()
  const scroller = useRef<HTMLDivElement>(null)
  const count = messages.length
  const newest = Math.max(0, count - PORTION)
  const [logStart, setLogStart] = useState(newest)
  const [earlier, setEarlier] = useState(0)
  // Messages were removed, or a whole history arrived at once.
  if (logStart > newest || count - logStart > 10 * PORTION) setLogStart(newest)
  const start = Math.max(0, logStart - earlier)
  useEffect(() => {
    scroller.current?.scrollTo({ top: 0, behavior: prefersReducedMotion() ? 'instant' : 'smooth' })
  }, [count])
  const draw = (from: number, to: number) =>
    messages.slice(from, to).map((one, at) => children(one, from + at))
  const showEarlier = () => setEarlier(earlier + PORTION)
  return (
    <div
      ref={scroller}
      className="z-talk"
      role="region"
      aria-label={label}
      tabIndex={0}
      onScroll={({ currentTarget: { scrollTop, scrollHeight, clientHeight } }) => {
        // In a reversed column scrollTop is 0 at the end and negative above it.
        if (start > 0 && scrollHeight + scrollTop < 3 * clientHeight) showEarlier()
      }}
    >
      <div>
        {start > 0 && (
          <Button intent="plain" onClick={showEarlier}>
            {t('earlier')}
          </Button>
        )}
        {/* Outside the log, or a screen reader would announce old messages as new. */}
        {draw(start, logStart)}
        <div role="log">{draw(logStart, count)}</div>
        {after}
      </div>
    </div>
  )
}
