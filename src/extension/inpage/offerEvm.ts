// An EIP-1193 provider, announced by EIP-6963.

import type { Channel } from './channel.ts'
import { walletInfo } from './walletInfo.ts'

type Listener = (data: unknown) => void

export function offerEvm({ ask, on }: Channel): void {
  const added: { event: string; listener: Listener; remove: () => void }[] = []
  const provider = {
    isZelvar: true,
    request: async ({ method, params }: { method: string; params?: unknown }) => ask(method, params),
    on(event: string, listener: Listener) {
      added.push({ event, listener, remove: event === 'connect' ? onConnect(listener) : on(event, listener) })
      return provider
    },
    removeListener(event: string, listener: Listener) {
      const at = added.findLastIndex((one) => one.event === event && one.listener === listener)
      if (at >= 0) added.splice(at, 1)[0]?.remove()
      return provider
    },
  }

  /** Asked only for a page that listens: every other page leaves the background asleep. */
  function onConnect(listener: Listener) {
    let isListening = true
    ask('eth_chainId').then(
      (chainId) => isListening && listener({ chainId }),
      () => undefined,
    )
    return () => void (isListening = false)
  }

  const info = Object.freeze({ ...walletInfo, uuid: crypto.randomUUID(), rdns: 'app.zelvar' })
  const announce = () =>
    dispatchEvent(new CustomEvent('eip6963:announceProvider', { detail: Object.freeze({ info, provider }) }))
  addEventListener('eip6963:requestProvider', announce)
  announce()
  // Older sites look only here. Another wallet keeps its place.
  if (!('ethereum' in window)) Object.assign(window, { ethereum: provider })
}
