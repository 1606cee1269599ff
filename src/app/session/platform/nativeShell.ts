// The phone app shows the same pages in a web view and adds native plugins to it, each called by its name.

/** What the shell puts on the window before the page loads. */
interface ShellBridge {
  isNativePlatform: () => boolean
  getPlatform: () => string
  nativePromise: (plugin: string, method: string, options?: object) => Promise<unknown>
}

function bridge(): ShellBridge | undefined {
  return (globalThis as { Capacitor?: ShellBridge }).Capacitor
}

export function isNativeApp(): boolean {
  try {
    return bridge()?.isNativePlatform() === true
  } catch {
    return false
  }
}

export function isAndroidApp(): boolean {
  try {
    return isNativeApp() && bridge()?.getPlatform() === 'android'
  } catch {
    return false
  }
}

/** The plugin's answer. Rejects outside the shell, and with the plugin's own `code` where it has one. */
export async function callPlugin(plugin: string, method: string, options: object = {}): Promise<unknown> {
  const shell = bridge()
  if (!shell) throw new Error(`${plugin} is part of the phone app.`)
  return shell.nativePromise(plugin, method, options)
}
