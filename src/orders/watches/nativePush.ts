/*
 * Registers an Android device for push messages through the native plugin and passes its token to
 * a function that the caller supplies. Enabling goes from permission to channels to the plugin's
 * registration, whose token arrives as an event and not as the call's result. The last token that
 * was accepted is kept in local storage, where the registration check and the watcher for replaced
 * tokens compare against it.
 */
import { askPlugin, callPlugin, onPluginEvent } from '#app/session/platform/nativeShell.ts'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import { watchT as t } from './texts.ts'

const PLUGIN = 'PushNotifications'
const TOKEN_WAIT_MS = 15_000
const PUSH_CHANNELS = [
  { id: 'alerts', name: 'Alerts', description: 'Price, momentum and copy-trade alerts you armed' },
  { id: 'orders', name: 'Orders', description: 'Limit-order fills and curve exits' },
  { id: 'perps', name: 'Perps', description: 'Liquidation-distance, take-profit and stop-loss warnings' },
]

type Register = (token: string) => Promise<unknown>

const nativePushToken = () => attempt(() => localStorage.getItem(ordersKeys.pushToken))
const permission = async (method: string) => asText(asRecord(await askPlugin(PLUGIN, method))['receive'])
const onToken = (hear: (token: string) => void) =>
  onPluginEvent(PLUGIN, 'registration', (event) => hear(asText(asRecord(event)['value'])))

/** Stored only once the service has it, so that a failed registration is tried again. */
async function registerToken(token: string, register: Register): Promise<void> {
  await register(token)
  attempt(() => localStorage.setItem(ordersKeys.pushToken, token))
}

/**
 * Without a stored token the plugin isn't asked at all. The permission is read afresh, since the
 * person can withdraw it in the system's settings while the token stays stored.
 */
export const nativePushRegistered = async (): Promise<boolean> =>
  Boolean(nativePushToken()) && (await permission('checkPermissions')) === 'granted'

export async function enableNativePush(register: Register): Promise<void> {
  const known = await permission('checkPermissions')
  // The prefix covers both 'prompt' and 'prompt-with-rationale'. After a denial no dialog is
  // requested, and the next line throws.
  const allowed = known.startsWith('prompt') ? await permission('requestPermissions') : known
  if (allowed !== 'granted') throw new UserError(t('watch.push.blockedAndroid'))
  for (const channel of PUSH_CHANNELS)
    await askPlugin(PLUGIN, 'createChannel', {
      ...channel,
      importance: 4,
      visibility: 0,
      vibration: true,
      lights: false,
    })
  await registerToken(await firstToken(), register)
}

export const endNativePush = () => askPlugin(PLUGIN, 'unregister')

/**
 * Waits for whichever comes first: a token, a registration error, a failed call or the end of 15
 * seconds. A promise settles once, so what comes later changes nothing.
 */
function firstToken(): Promise<string> {
  const ends: (() => void)[] = []
  return new Promise<string>((resolve, reject) => {
    const timer = setTimeout(() => reject(new UserError(t('watch.push.silent'))), TOKEN_WAIT_MS)
    // The listeners are set up before the plugin is told to register, or a quick answer could be
    // missed. Each entry is a function that undoes its part.
    ends.push(
      () => clearTimeout(timer),
      onToken(resolve),
      onPluginEvent(PLUGIN, 'registrationError', (event) =>
        reject(new ServiceRefusal('FCM', asText(asRecord(event)['error']))),
      ),
    )
    callPlugin(PLUGIN, 'register').catch((cause: unknown) =>
      reject(new UserError(t('watch.push.failed'), { cause })),
    )
  }).finally(() => {
    // Runs on success and on failure, so no timer or listener outlives the attempt.
    for (const end of ends) end()
  })
}

/** Android replaces a device's token now and then. */
export const watchNativePushToken = (register: Register): (() => void) =>
  onToken((token) => {
    // A token that is already stored isn't sent again. If registering fails, the stored one stays
    // as it was, so the next event with the new token tries once more.
    if (token && token !== nativePushToken()) registerToken(token, register).catch(() => undefined)
  })

export const onNativePushTap = (hear: (data: Record<string, unknown>) => void): (() => void) =>
  onPluginEvent(PLUGIN, 'pushNotificationActionPerformed', (event) =>
    hear(asRecord(asRecord(asRecord(event)['notification'])['data'])),
  )
