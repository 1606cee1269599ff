import { isModalOpen, whenNoModal } from '#app/session/modalHolds.ts'
import { inNativeShell } from '#app/session/platform/nativeShell.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'

const CHECK_MS = 60_000

/** Keeps the app usable without a network, and new. */
export function keepAppFresh(): void {
  // The world of a visitor without it is complete, only never offline.
  const workers = (navigator as Partial<Navigator>).serviceWorker
  if (!workers) return
  if (inNativeShell()) {
    // The phone app brings its files itself. A worker from an earlier visit would go on serving old ones.
    void forget(workers).catch(() => undefined)
    return
  }
  if (!import.meta.env.PROD || location.protocol.endsWith('-extension:')) return

  onNewVersion(workers, () => void reloadWhenIdle(() => location.reload()))
  workers.register('/sw.js').catch(() => undefined)
  workers.ready.then(watchForUpdates, () => undefined)
}

/** Calls back once, when a new version has taken over. Asked before `register`, it can tell a first visit. */
export function onNewVersion(
  workers: Pick<ServiceWorkerContainer, 'getRegistration' | 'addEventListener'>,
  tell: () => void,
): void {
  // Not by `controller`: a page that was reloaded past the cache has none either.
  const isFirstVisit = workers.getRegistration().then(
    (registration) => !registration?.active,
    () => true,
  )
  let changes = 0
  workers.addEventListener('controllerchange', () => {
    const change = (changes += 1)
    // The first worker ever brings nothing new.
    void isFirstVisit.then((isFirst) => {
      if (change === (isFirst ? 2 : 1)) tell()
    })
  })
}

/** Asks for a new version every minute, while somebody looks at the page. */
export function watchForUpdates(registration: { update: () => Promise<unknown> }): void {
  const check = () => {
    if (!document.hidden && !isModalOpen()) registration.update().catch(() => undefined)
  }
  check()
  setInterval(check, CHECK_MS)
}

async function forget(workers: ServiceWorkerContainer): Promise<void> {
  for (const registration of await workers.getRegistrations()) await registration.unregister()
}

/**
 * A new version waits until the person has finished what they are doing and the wallet is closed: a page that loads
 * anew asks for the password. The files of the old version stay until then.
 */
export async function reloadWhenIdle(reload: () => void, wallet = useWalletStore): Promise<void> {
  const isNeeded = () => {
    const { booted, status, error } = wallet.getState()
    return status === 'unlocked' || (booted && error !== null)
  }
  while (isModalOpen() || isNeeded()) {
    await whenNoModal()
    if (!isNeeded()) continue
    await new Promise<void>((resolve) => {
      const stop = wallet.subscribe(() => {
        if (isNeeded()) return
        stop()
        resolve()
      })
    })
  }
  reload()
}
