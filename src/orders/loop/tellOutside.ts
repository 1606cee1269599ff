import { isBackgroundServiceRunning, updateBackgroundText } from '#app/session/platform/backgroundService.ts'
import { attempt } from '#lib/attempt.ts'

/** Reaches whoever doesn't look at the page. */
export function tellOutside(title: string, body: string): void {
  if (document.visibilityState === 'visible') return
  // The Android app has no other notification than that of its background service.
  if (isBackgroundServiceRunning()) void updateBackgroundText(body ? `${title}. ${body}` : title)
  if (typeof Notification === 'undefined' || Notification.permission !== 'granted') return
  const worker = attempt(() => navigator.serviceWorker)
  // Phones take one only from the service worker.
  if (!attempt(() => new Notification(title, { body })))
    void worker?.ready.then((ready) => ready.showNotification(title, { body })).catch(console.error)
}
