// The native shell's `DappBrowser` plugin: a web view whose pages get providers for three namespaces.

import { askPlugin, callPlugin, onPluginEvent } from '#app/session/platform/nativeShell.ts'
import type { DappRpcError, ProviderEvent } from '#guard/core/routeSiteCall.ts'
import { asRecord } from '#lib/asValue.ts'

import { useDappBrowser } from './useDappBrowser.ts'

const PLUGIN = 'DappBrowser'

export type DappAnswer = { readonly result: unknown } | { readonly error: DappRpcError }

export const refusal = (code: number, message: string): DappAnswer => ({ error: { code, message } })

/** Exactly one of the two texts is there. */
export interface BrowserReply {
  readonly id: string
  readonly resultJson: string | null
  readonly errorJson: string | null
}

export const browserPlugin = {
  open: (url: string) => callPlugin(PLUGIN, 'open', { url }),
  close: () => askPlugin(PLUGIN, 'close'),
  hide: () => askPlugin(PLUGIN, 'hide'),
  show: () => askPlugin(PLUGIN, 'show'),

  /** Rejects when the page didn't get it. */
  resolve: (id: string, answer: DappAnswer) => {
    const reply: BrowserReply =
      'error' in answer
        ? { id, resultJson: null, errorJson: JSON.stringify(answer.error) }
        : { id, resultJson: JSON.stringify(answer.result ?? null), errorJson: null }
    return callPlugin(PLUGIN, 'resolve', reply)
  },

  /** The plugin fires it in whatever page is open, so it is sent only while that is still `origin`. */
  emit: (origin: string, { ns, event, data }: ProviderEvent): void => {
    if (useDappBrowser.getState().origin !== origin) return
    void askPlugin(PLUGIN, 'emit', { ns, event, dataJson: JSON.stringify(data) })
  },

  addListener: (
    event: 'request' | 'navigation' | 'closed' | 'loadError',
    hear: (data: Record<string, unknown>) => void,
  ) => onPluginEvent(PLUGIN, event, (data) => hear(asRecord(data))),
}
