import { createHmac, randomBytes, randomUUID } from 'node:crypto'

import type { Ground } from '#world/ground.ts'

import { htmlPage } from './replies.ts'

const PAGE = `<button id="pay">Deposit 25 USDC</button> <button id="leave">Not now</button>
<script>
  const tell = (status) => parent.postMessage({ status }, '*')
  pay.onclick = async () => (await fetch('/x/blink/pay' + location.search, { method: 'POST' })).ok && tell('completed')
  leave.onclick = () => tell('dismissed')
</script>`

/** The backend's signer, and a hosted page that pays once for each request that it signed. */
export function blink({ backend, service, chain }: Ground): void {
  const key = randomBytes(32)
  const sign = (payload: string) => createHmac('sha256', key).update(payload).digest('base64url')
  const paid = new Set<string>()
  backend('blink', ({ path, body }) => {
    if (path !== '/sign') return undefined
    const { address, chainId, token } = JSON.parse(body) as Record<string, unknown>
    if (chainId !== 143) return Response.json({ error: 'Unsupported chain' }, { status: 400 })
    const preview = { address, chainId, token }
    const payload = Buffer.from(JSON.stringify({ ...preview, id: randomUUID() })).toString('base64url')
    return Response.json({ merchantId: 'zelvar-local', payload, signature: sign(payload), preview })
  })
  service('blink', async ({ path, query }) => {
    if (path === '/' || path === '') return htmlPage('Blink', PAGE)
    if (path !== '/pay') return undefined
    const payload = query.get('payload') ?? ''
    if (query.get('signature') !== sign(payload) || paid.has(payload))
      return new Response(null, { status: 403 })
    paid.add(payload)
    const { address } = JSON.parse(Buffer.from(payload, 'base64url').toString()) as { address: string }
    await chain('monad').fund(address, '25', 'USDC')
    return new Response(null, { status: 204 })
  })
}
