/// <reference lib="dom" />
import type { Page } from 'playwright-core'

interface Bridged {
  toPlugin: (method: string, options: object) => Promise<{ failsWith?: string } | undefined>
  fromPlugin: (event: string, data: unknown) => void
}

/** Makes the page the Android app, with one plugin. An answer `{ failsWith }` is that plugin's error with this code. */
export async function fakeShell<Options>(
  page: Page,
  plugin: string,
  answer: (method: string, options: Options) => unknown,
): Promise<void> {
  await page.exposeFunction('toPlugin', answer)
  await page.addInitScript((only) => {
    const listeners = new Map<string, (data: unknown) => void>()
    const Capacitor = {
      isNativePlatform: () => true,
      getPlatform: () => 'android',
      isPluginAvailable: (name: string) => name === only,
      nativePromise: async (name: string, method: string, options: object) => {
        if (name !== only) throw new Error('Not implemented')
        const result = await (window as unknown as Bridged).toPlugin(method, options)
        if (result?.failsWith) throw Object.assign(new Error(`${method} failed`), { code: result.failsWith })
        return result
      },
      nativeCallback: (name: string, method: string, options: { eventName: string }, hear: () => void) => {
        if (name === only && method === 'addListener') listeners.set(options.eventName, hear)
        return options.eventName
      },
    }
    Object.assign(window, {
      Capacitor,
      fromPlugin: (event: string, data: unknown) => listeners.get(event)?.(data),
    })
  }, plugin)
}

export function tellFromPlugin(page: Page, event: string, data: object): Promise<void> {
  return page.evaluate(([name, given]) => (window as unknown as Bridged).fromPlugin(name, given), [
    event,
    data,
  ] as const)
}
