import { isAddress } from 'viem'

import type { Asked, Service } from './service.ts'

type Fund = (network: string, address: string, amount: string, token?: string) => Promise<string>

/** What a new wallet gets: enough to try everything, on the networks that people try first. */
const GIFT = {
  evm: [
    ['monad', '250'],
    ['monad', '500', 'USDC'],
    ['ethereum', '0.5'],
    ['ethereum', '250', 'USDC'],
    ['base', '0.25'],
    ['base', '100', 'USDC'],
  ],
  solana: [
    ['solana', '5'],
    ['solana', '200', 'USDC'],
  ],
} as const

/** The page and command of this world that hand out test money. */
export function faucet(fund: Fund): Service {
  return async ({ method, path, body, type }) => {
    if (path === '/page.css') return new Response(STYLE, { headers: { 'content-type': 'text/css' } })
    if (path === '' || path === '/') return page('')
    if (path !== '/fund' || method !== 'POST') return undefined
    const asked = read({ body, type })
    const address = asked['address']?.trim() ?? ''
    const { network, amount, token } = asked
    const gifts =
      network && amount
        ? [[network, amount, token || undefined] as const]
        : isAddress(address, { strict: false })
          ? GIFT.evm
          : /^[1-9A-HJ-NP-Za-km-z]{32,44}$/.test(address)
            ? GIFT.solana
            : []
    const told = gifts.length === 0 ? 'This is no address of an EVM network or of Solana.' : undefined
    const paid = gifts.map(([where, much, what]) => ({ network: where, amount: much, token: what ?? 'coin' }))
    // One after the other on each network, since all come from one account.
    for (const [where, much, what] of told ? [] : gifts) await fund(where, address, much, what)
    if (type.includes('json'))
      return Response.json(told ? { error: told } : { paid }, { status: told ? 400 : 200 })
    return page(
      told ?? `Paid: ${paid.map((one) => `${one.amount} ${one.token} on ${one.network}`).join(', ')}.`,
    )
  }
}

function read({ body, type }: Pick<Asked, 'body' | 'type'>): Partial<Record<string, string>> {
  if (!type.includes('json')) return Object.fromEntries(new URLSearchParams(body))
  return JSON.parse(body) as Record<string, string>
}

function page(told: string): Response {
  const text = told.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
  const html = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Test money</title>
<link rel="stylesheet" href="/world/page.css">
<main>
  <h1>Test money</h1>
  <p>For any address on this local world. It is worth nothing anywhere else.</p>
  <form method="post" action="/world/fund">
    <label for="address">Address</label>
    <input id="address" name="address" required autofocus autocomplete="off" spellcheck="false" placeholder="0x… or a Solana address">
    <button>Send test money</button>
  </form>
  <p role="status">${text}</p>
  <p><a href="/">Open the wallet</a></p>
</main>
</html>`
  return new Response(html, {
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'content-security-policy': "default-src 'none'; style-src 'self'; form-action 'self'",
    },
  })
}

const STYLE = `
:root { color-scheme: dark; }
body { margin: 0; background: #0b0b10; color: #eceaf4; font: 16px/1.5 system-ui, sans-serif; }
main { max-width: 26rem; margin: 0 auto; padding: 36px 20px; }
h1 { font-size: 30px; font-weight: 600; margin: 0 0 8px; }
p { color: #a9a6b8; }
label { display: block; margin: 36px 0 8px; }
input { box-sizing: border-box; width: 100%; height: 52px; padding: 0 16px; border: 1px solid #34323f; border-radius: 14px; background: #15141c; color: inherit; font: 14px ui-monospace, monospace; }
button { width: 100%; height: 52px; margin: 16px 0; border: 0; border-radius: 26px; background: #b7a6ff; color: #14101f; font: 600 16px system-ui, sans-serif; }
a { color: #b7a6ff; }
`
