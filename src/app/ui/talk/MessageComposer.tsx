import './talk.css'

import { useLayoutEffect, useRef, type KeyboardEvent, type ReactNode } from 'react'

import { Icon } from '#app/ui/Icon.tsx'

/** Safari ends a composition before the Enter that confirms it arrives, and marks that key with this code. */
const IME_KEY_CODE = 229

/** The place to write: one line that grows to six. Enter sends, Shift and Enter breaks the line. */
export function MessageComposer({
  label,
  value,
  onChange,
  send,
  onSend,
  busy = false,
  stop,
  beside,
  note,
}: {
  /** Also the placeholder. */
  label: string
  value: string
  onChange: (text: string) => void
  /** The name of the button. */
  send: string
  /** Gets the trimmed text, never a blank one. The caller empties the field once the text is safe. */
  onSend: (text: string) => void
  /** Writing goes on, sending waits. */
  busy?: boolean
  /** While an answer runs, Stop takes the place of Send. */
  stop?: { label: string; onStop: () => void } | undefined
  /** A microphone. */
  beside?: ReactNode
  note?: ReactNode
}) {
  const field = useRef<HTMLTextAreaElement>(null)
  useLayoutEffect(() => {
    // Firefox and older Safari have no `field-sizing`.
    const area = field.current
    if (!area || CSS.supports('field-sizing', 'content')) return
    area.style.height = 'auto'
    area.style.height = `${area.scrollHeight}px`
  }, [value])
  const text = value.trim()
  const ready = text !== '' && !busy && !stop
  const submit = () => {
    if (ready) onSend(text)
  }
  const press = (event: KeyboardEvent) => {
    if (
      event.key !== 'Enter' ||
      event.shiftKey ||
      event.nativeEvent.isComposing ||
      event.keyCode === IME_KEY_CODE
    )
      return
    event.preventDefault()
    submit()
  }
  return (
    <div className="z-write">
      <div className="z-input">
        <textarea
          ref={field}
          rows={1}
          dir="auto"
          enterKeyHint="send"
          aria-label={label}
          placeholder={label}
          value={value}
          onChange={(event) => onChange(event.target.value)}
          onKeyDown={press}
        />
        <button
          type="button"
          className={stop ? 'z-write__stop' : undefined}
          aria-label={stop?.label ?? send}
          aria-disabled={!stop && !ready}
          // The field keeps the focus, and a phone its keyboard.
          onMouseDown={(event) => event.preventDefault()}
          onClick={(event) => {
            // The second half of a double tap on Send would land on Stop.
            if (event.detail < 2) (stop?.onStop ?? submit)()
          }}
        >
          <Icon name={stop ? 'stop' : 'up'} />
        </button>
      </div>
      {beside}
      {note && <p className="z-note">{note}</p>}
    </div>
  )
}
