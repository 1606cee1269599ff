import { useEffect, useState } from 'react'

import { isIosSafari } from '#app/ui/isIosSafari.ts'
import { isStandaloneApp } from '#app/ui/isStandaloneApp.ts'

/** `press` opens the browser's own dialog, or else opens and closes our help. */
export function useInstall(): {
  way: 'dialog' | 'help' | undefined
  helpOpen: boolean
  press: () => void
} {
  const [prompt, setPrompt] = useState(() => window.__zelvarInstallPrompt)
  const [installed, setInstalled] = useState(isStandaloneApp)
  const [helpOpen, setHelpOpen] = useState(false)
  useEffect(() => {
    const offered = () => setPrompt(window.__zelvarInstallPrompt)
    const done = () => setInstalled(true)
    window.addEventListener('zelvar-installable', offered)
    window.addEventListener('appinstalled', done)
    return () => {
      window.removeEventListener('zelvar-installable', offered)
      window.removeEventListener('appinstalled', done)
    }
  }, [])

  const ask = async () => {
    if (!prompt) return
    // An offer can be shown once, whatever the answer is.
    window.__zelvarInstallPrompt = undefined
    setPrompt(undefined)
    await prompt.prompt()
    const { outcome } = await prompt.userChoice
    if (outcome === 'accepted') setInstalled(true)
  }
  const way = installed ? undefined : prompt ? 'dialog' : isIosSafari() ? 'help' : undefined
  return {
    way,
    helpOpen: way === 'help' && helpOpen,
    press: () => {
      if (prompt) ask().catch(() => undefined)
      else setHelpOpen(!helpOpen)
    },
  }
}
