// The phone app shows the same pages in a web view and adds native plugins to it.

interface ShellBridge {
  isNativePlatform: () => boolean
  getPlatform: () => string
  isPluginAvailable?: (plugin: string) => boolean
  nativePromise: (plugin: string, method: string, options?: object) => Promise<unknown>
  /** For what answers more than once, and for what never answers. Gives the id of the callback. */
  nativeCallback: (
    plugin: string,
    method: string,
    options: object,
    callback?: (data: unknown) => void,
  ) => string | Promise<string>
}

function bridge(): ShellBridge | undefined {
  return (globalThis as { Capacitor?: ShellBridge }).Capacitor
}

export function inNativeShell(): boolean {
  try {
    return bridge()?.isNativePlatform() === true
  } catch {
    return false
  }
}

export function isAndroidApp(): boolean {
  try {
    return inNativeShell() && bridge()?.getPlatform() === 'android'
  } catch {
    return false
  }
}

export const hasInAppBrowser = (): boolean =>
  isAndroidApp() && bridge()?.isPluginAvailable?.('DappBrowser') === true

/** The plugin's answer. Rejects outside the shell, and with the plugin's own `code` where it has one. */
export async function callPlugin(plugin: string, method: string, options: object = {}): Promise<unknown> {
  const shell = bridge()
  if (!shell) throw new Error(`${plugin} is part of the phone app.`)
  return shell.nativePromise(plugin, method, options)
}

/** For optional calls: a failure is ignored. Outside the Android app it does nothing. */
export async function askPlugin(plugin: string, method: string, options?: object): Promise<unknown> {
  if (!isAndroidApp()) return undefined
  return callPlugin(plugin, method, options).catch(() => undefined)
}

/** Hears an event of a plugin until the returned function is called. Outside the Android app there is none to hear. */
export function onPluginEvent(
  plugin: string,
  eventName: string,
  hear: (data: unknown) => void,
  failed: () => void = () => undefined,
): () => void {
  const shell = isAndroidApp() ? bridge() : undefined
  if (!shell) return () => undefined
  let listens = true
  const callback = (data: unknown) => {
    if (listens) hear(data)
  }
  const added = (async () => shell.nativeCallback(plugin, 'addListener', { eventName }, callback))()
  added.catch(failed)
  return () => {
    listens = false
    added
      .then((callbackId) => shell.nativeCallback(plugin, 'removeListener', { eventName, callbackId }))
      .catch(() => undefined)
  }
}
