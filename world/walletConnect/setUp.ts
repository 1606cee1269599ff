import type { Ground } from '#world/ground.ts'

import { walletConnectRelay } from './relay.ts'

/**
 * WalletConnect's relay, and its Verify service. The real service learns a message's origin from a frame in the sending
 * page; here the sender says it, so that one site can play an honest one, an impersonator or a known scam.
 */
export function setUp({ socket, service }: Ground) {
  let isDown = false
  const overheard: object[] = []
  socket(
    '/x/wc-relay',
    walletConnectRelay(
      () => isDown,
      (open) => overheard.push(open),
    ),
  )

  const attestations = new Map<string, unknown>()
  service('wc-verify', ({ method, path, body }) => {
    if (method === 'POST') attestations.set(path, JSON.parse(body))
    return Response.json(attestations.get(path) ?? null)
  })

  return { refusePublishing: (refuses: boolean) => void (isDown = refuses), overheard }
}
