// Browsers that can install the app say so once, often before any screen is there to listen.

/** What browsers with an own installation give; the types of the page don't know it yet. */
export interface InstallPrompt extends Event {
  prompt: () => Promise<unknown>
  userChoice: Promise<{ outcome: 'accepted' | 'dismissed' }>
}

declare global {
  interface Window {
    /** The last offer that nobody has taken. It can be shown once. */
    __zelvarInstallPrompt?: InstallPrompt | undefined
  }
  interface WindowEventMap {
    beforeinstallprompt: InstallPrompt
    'zelvar-installable': Event
  }
}

/** Called once at start-up: the browser's own banner stays away, and its offer waits for our button. */
export function keepInstallPrompt(): void {
  window.addEventListener('beforeinstallprompt', (event) => {
    event.preventDefault()
    window.__zelvarInstallPrompt = event
    window.dispatchEvent(new Event('zelvar-installable'))
  })
}
