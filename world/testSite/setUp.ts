import { join } from 'node:path'

import { isAddress as isSolanaAddress } from '@solana/kit'
import { isAddress } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import type { Ground } from '#world/ground.ts'
import { page } from '#world/page.ts'
import { setUp as reputation } from '#world/reputation/setUp.ts'
import { setUp as traps } from '#world/traps/setUp.ts'
import { setUp as walletConnect } from '#world/walletConnect/setUp.ts'

import { STALL, evmRequests, solanaRequests } from './requests.ts'

const BODY = `<p>A site to try the wallet on. It asks on Monad and Solana, some of it honestly.</p>
<button class="main" id="injected" disabled>Connect a browser wallet</button>
<label for="role">Over WalletConnect, be</label>
<select id="role"></select>
<button class="main" id="pair" disabled>Connect with WalletConnect</button>
<div id="pairing" hidden>
<label for="link">Link for the wallet</label>
<input id="link" readonly>
<p><a id="handOver" target="_blank">Open it in ZELVAR</a></p>
</div>
<p role="status"></p>
<div id="requests" hidden>
<h2>Honest</h2><ul id="honest"></ul>
<h2>Hostile</h2><ul id="hostile"></ul>
</div>
<script type="module" src="/x/site/page.js"></script>`

/** A small site at `/x/site` that connects over WalletConnect or to a wallet in its page. */
export async function setUp(ground: Ground) {
  const { service, link, solana, onEvm } = ground
  onEvm('monad', (engine) => place(engine, STALL, contract('OddShop')))
  const [villains] = await Promise.all([ground.use(traps), ground.use(reputation), ground.use(walletConnect)])
  let script: Promise<string> | undefined

  service('site', async ({ path, query }) => {
    if (path === '' || path === '/') {
      const response = page('Lantern shop', BODY)
      response.headers.set('content-security-policy', "default-src 'self'; img-src data:; connect-src *")
      return response
    }
    if (path === '/page.js')
      return new Response(await (script ??= bundlePage()), { headers: { 'content-type': 'text/javascript' } })
    if (path !== '/requests') return undefined
    const [evm = '', owner = '', origin = ''] = ['evm', 'solana', 'origin'].map(
      (name) => query.get(name) ?? '',
    )
    return Response.json([
      ...(isAddress(evm) ? evmRequests(evm, origin, villains) : []),
      ...(isSolanaAddress(owner)
        ? solanaRequests(owner, (await solana()).ledger.blockhash(true).blockhash)
        : []),
    ])
  })
  link({ title: 'A site to connect to, with honest and hostile requests', path: '/x/site' })
}

async function bundlePage(): Promise<string> {
  const { build } = await import('rolldown')
  const { output } = await build({
    input: join(import.meta.dirname, 'page.ts'),
    platform: 'browser',
    logLevel: 'silent',
    write: false,
    output: { codeSplitting: false },
  })
  return output[0].code
}
