import { useEffect, useRef, useState } from 'react'

import type { Dictation } from '#agent/AgentTab.tsx'
import { speechLanguage } from '#agent/chat/useReadAloud.ts'
import { haptic } from '#app/ui/motion/haptic.ts'
import { attempt } from '#lib/attempt.ts'

/** What we use of the platform's speech recognition. */
export interface Recogniser {
  lang: string
  interimResults: boolean
  continuous: boolean
  onresult: ((event: { results: ArrayLike<ArrayLike<{ transcript: string }>> }) => void) | null
  onend: (() => void) | null
  onerror: (() => void) | null
  start: () => void
  stop: () => void
  abort: () => void
}

type Platform = Partial<Record<'SpeechRecognition' | 'webkitSpeechRecognition', new () => Recogniser>>

/** Speech into text, one recogniser at a time. It sends nothing. */
export function useDictation() {
  const Recognition = (window as Platform).SpeechRecognition ?? (window as Platform).webkitSpeechRecognition
  const [dictation, setDictation] = useState<Dictation>()
  /** What this press has heard so far; absent while idle. */
  const [heard, setHeard] = useState<string>()
  const running = useRef<Recogniser>(undefined)
  useEffect(() => () => attempt(() => running.current?.abort()), [])

  const start = () => {
    if (!Recognition || running.current) return
    const recogniser = new Recognition()
    let text = ''
    // An end follows an error, perhaps after the next press.
    const drop = () => {
      if (running.current !== recogniser) return
      running.current = undefined
      setHeard(undefined)
    }
    const handlers: Partial<Recogniser> = {
      onresult: ({ results }) => {
        text = Array.from(results, (result) => result[0]?.transcript ?? '').join('')
        setHeard(text)
        setDictation({ text })
      },
      onend: () => {
        drop()
        if (text.trim() === '') return
        haptic('tick')
        setDictation({ text: text.trim() })
      },
      onerror: drop,
    }
    running.current = Object.assign(recogniser, handlers, {
      lang: speechLanguage(),
      interimResults: true,
      continuous: false,
    })
    setHeard('')
    haptic('tap')
    try {
      recogniser.start()
    } catch {
      drop()
    }
  }
  const stop = () => attempt(() => running.current?.stop())
  return { available: Recognition !== undefined, dictation, heard, start, stop }
}
