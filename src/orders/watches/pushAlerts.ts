import { isAndroidApp } from '#app/session/platform/nativeShell.ts'
import { base64urlToBytes } from '#lib/encoding/base64url.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { enableNativePush, endNativePush, nativePushRegistered } from './nativePush.ts'
import { watchT as t } from './texts.ts'
import { endWatches, fetchPushKey, registerNativePushToken, registerWebPush } from './watchService.ts'

/** `serviceWorker.ready` never settles on a page that has no worker. */
const WORKER_WAIT_MS = 15_000

let pushKey = ''

export const pushSupported = (): boolean =>
  isAndroidApp() ||
  ('serviceWorker' in navigator && 'PushManager' in globalThis && 'Notification' in globalThis)

/** Makes sure that the watch service can reach this device, or throws why it can't. */
export async function enablePushAlerts(): Promise<void> {
  if (isAndroidApp()) return enableNativePush(registerNativePushToken)
  if (!pushSupported()) throw new UserError(t('watch.push.unsupported'))
  const key = (pushKey ||= await fetchPushKey())
  if (!key) throw new UserError(t('watch.push.notConfigured'))
  if ((await Notification.requestPermission()) !== 'granted') throw new UserError(t('watch.push.blocked'))
  const subscription = await subscribe(key).catch(() => undefined)
  if (!subscription) throw new UserError(t('watch.push.failed'))
  await registerWebPush(subscription.toJSON())
}

async function subscribe(key: string): Promise<PushSubscription | undefined> {
  const pushes = (await withTimeout(navigator.serviceWorker.ready, WORKER_WAIT_MS, undefined))?.pushManager
  const applicationServerKey = Uint8Array.from(base64urlToBytes(key))
  return (
    (await pushes?.getSubscription()) ?? pushes?.subscribe({ userVisibleOnly: true, applicationServerKey })
  )
}

const ownSubscription = () =>
  navigator.serviceWorker.getRegistration().then((worker) => worker?.pushManager.getSubscription())

/** Tries to end all alerts and pushes of a wallet that goes. The removal doesn't wait for the service. */
export function endAlerts(clientId: string): void {
  endWatches(clientId).catch(() => undefined)
  if (isAndroidApp()) void endNativePush()
  else if (pushSupported())
    ownSubscription()
      .then((push) => push?.unsubscribe())
      .catch(() => undefined)
}

/** By what the device knows: the service may have refused its subscription. */
export async function pushEnabled(): Promise<boolean> {
  if (isAndroidApp()) return nativePushRegistered()
  if (!pushSupported() || Notification.permission !== 'granted') return false
  return ownSubscription().then(Boolean, () => false)
}
