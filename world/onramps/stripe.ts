import { randomUUID } from 'node:crypto'

import type { Ground } from '#world/ground.ts'

import { htmlPage, script } from './replies.ts'

/** The widget: a frame whose buttons end the purchase. The hosted page runs the same. */
const WIDGET = `
globalThis.StripeOnramp = () => ({
  createSession({ clientSecret }) {
    const listeners = []
    return {
      addEventListener: (_, listener) => listeners.push(listener),
      mount(container) {
        const frame = Object.assign(document.createElement('iframe'), { title: 'Stripe', width: '100%', height: 160 })
        container.append(frame)
        frame.contentDocument.body.style.color = 'gray'
        for (const [text, path] of [['Buy 50 USDC on Base', 'pay'], ['Decline my card', 'decline']]) {
          const button = Object.assign(document.createElement('button'), { textContent: text })
          button.onclick = async () => {
            const session = await (await fetch('/x/stripe/' + path, { method: 'POST', body: clientSecret })).json()
            frame.contentDocument.body.textContent = session.status
            for (const listener of listeners) listener({ payload: { session } })
          }
          frame.contentDocument.body.append(button)
        }
      },
    }
  },
})`

const HOSTED = `<script src="/x/stripe/crypto-onramp-outer.js"></script>
<script>StripeOnramp().createSession({ clientSecret: location.hash.slice(1) }).mount(document.body)</script>`

/** The backend's sessions, and Stripe's scripts and page. A session pays once, to the EVM address locked in it. */
export function stripe({ backend, service, chain }: Ground): void {
  const sessions = new Map<string, string | undefined>()
  backend('stripe', ({ path, body, origin }) => {
    if (path !== '/onramp-session') return undefined
    const { evm, solana, stellar } = JSON.parse(body) as Record<string, string | undefined>
    const clientSecret = `cos_${randomUUID()}`
    sessions.set(clientSecret, evm)
    return Response.json({
      clientSecret,
      redirectUrl: `${origin}/x/stripe/buy#${clientSecret}`,
      lockWalletAddress: true,
      walletAddresses: {
        ethereum: evm,
        base_network: evm,
        solana,
        stellar,
        bitcoin: null,
        destination_tags: {},
      },
    })
  })
  service('stripe', async ({ path, body }) => {
    if (path === '/v3/') return script('')
    if (path === '/crypto-onramp-outer.js') return script(WIDGET)
    if (path === '/buy') return htmlPage('Stripe', HOSTED)
    if (path !== '/pay' && path !== '/decline') return undefined
    const address = sessions.get(body)
    sessions.delete(body)
    if (!address || path === '/decline') return Response.json({ status: 'rejected' })
    await chain('base').fund(address, '50', 'USDC')
    return Response.json({
      status: 'fulfillment_complete',
      transaction_details: { destination_currency: 'usdc', destination_network: 'base_network' },
    })
  })
}
