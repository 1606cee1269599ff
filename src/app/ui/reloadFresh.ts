/**
 * Loads the page anew without its kept files, so that the newest version comes. The wallet isn't among
 * them: it lives in the key-value store.
 */
export async function reloadFresh(): Promise<void> {
  await Promise.allSettled([dropCaches(), refreshServiceWorkers()])
  location.reload()
}

async function dropCaches(): Promise<void> {
  if (!('caches' in globalThis)) return
  const names = await caches.keys()
  await Promise.allSettled(names.map((name) => caches.delete(name)))
}

async function refreshServiceWorkers(): Promise<void> {
  if (!('serviceWorker' in navigator)) return
  const registrations = await navigator.serviceWorker.getRegistrations()
  await Promise.allSettled(
    registrations.map((registration) => registration.update().catch(() => registration.unregister())),
  )
}
