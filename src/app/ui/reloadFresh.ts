import { CACHE_PREFIX } from '#sw/offlineFiles.ts'

/**
 * Loads the page anew without its kept files, so that the newest version comes. The wallet lives in the key-value
 * store, and downloaded models in caches of other names.
 */
export async function reloadFresh(): Promise<void> {
  await Promise.allSettled([dropCaches(), refreshServiceWorkers()])
  location.reload()
}

async function dropCaches(): Promise<void> {
  // Offline, the caches are the only copy of the app.
  if (!('caches' in globalThis) || !navigator.onLine) return
  const names = (await caches.keys()).filter((name) => name.startsWith(CACHE_PREFIX))
  await Promise.allSettled(names.map((name) => caches.delete(name)))
}

async function refreshServiceWorkers(): Promise<void> {
  if (!('serviceWorker' in navigator)) return
  const registrations = await navigator.serviceWorker.getRegistrations()
  await Promise.allSettled(
    registrations.map((registration) => registration.update().catch(() => registration.unregister())),
  )
}
