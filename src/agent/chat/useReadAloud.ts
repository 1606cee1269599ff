import { useEffect, useRef } from 'react'

const STILL_MS = 900
const MAX_SPOKEN = 1200

export const canSpeak = (): boolean => 'speechSynthesis' in window

export const speechLanguage = (): string => navigator.language || 'en-US'

/** Speaks `text` once it has been still for a moment, and never twice in a row. Switched off or left, it falls silent. */
export function useReadAloud(text: string, on: boolean): void {
  const spoken = useRef('')
  const speaks = on && canSpeak()
  useEffect(() => {
    if (!speaks || text.trim() === '' || text === spoken.current) return undefined
    const timer = setTimeout(() => {
      spoken.current = text
      const speech = new SpeechSynthesisUtterance(text.replace(/[*_`#>]/g, '').slice(0, MAX_SPOKEN))
      speech.lang = speechLanguage()
      speechSynthesis.cancel()
      speechSynthesis.speak(speech)
    }, STILL_MS)
    return () => clearTimeout(timer)
  }, [text, speaks])
  useEffect(() => (speaks ? () => speechSynthesis.cancel() : undefined), [speaks])
}
