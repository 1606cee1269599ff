/// <reference lib="dom" />
// The script of the test site.
import { type SiteIdentity, openSiteClient } from '#world/walletConnect/siteClient.ts'

import type { TestRequest } from './requests.ts'

/**
 * What both ways of connecting hand to `offerRequests`. An address is empty when the wallet has
 * none of that kind.
 */
interface Wallet {
  readonly evm: string
  readonly solana: string
  /** Under which it knows this site. */
  readonly origin: string
  readonly request: (method: string, params: unknown) => Promise<unknown>
}

interface Provider {
  request: (call: { method: string; params?: unknown }) => Promise<unknown>
}

const SHOP = { name: 'Lantern shop', claims: 'https://shop.example' }
/**
 * The keys are both the options on the page and the way to look up the choice. The impersonator
 * claims one origin while its verdict names another; the unverified site has no verdict at all.
 */
const ROLES: Readonly<Record<string, SiteIdentity>> = {
  'a verified site': { ...SHOP, verdict: { origin: SHOP.claims } },
  'an unverified site': SHOP,
  'an impersonator': {
    name: 'Kuru',
    claims: 'https://kuru.io',
    verdict: { origin: 'https://fresh.example' },
  },
  'a known scam': { ...SHOP, verdict: { origin: 'https://drainer.example', isScam: true } },
}

const find = <Found extends HTMLElement>(selector: string) => document.querySelector(selector) as Found
const say = (text: string) => void (find('[role=status]').textContent = text)

/**
 * Enables the button as well. A rejection from the work ends up in the status line with the
 * wallet's code and message, so callers need no handling of their own.
 */
function onClick(button: HTMLButtonElement, work: () => Promise<void>): void {
  button.disabled = false
  button.addEventListener('click', () => {
    work().catch(({ code, message }: { code?: number; message?: string }) => say(`Error ${code}: ${message}`))
  })
}

/** By EIP-6963, else the page's own. */
function injectedProvider(): Provider | undefined {
  let announced: Provider | undefined
  const hear = (event: Event) =>
    (announced ??= (event as CustomEvent<{ provider: Provider }>).detail.provider)
  // Listens before it asks. Dispatching is synchronous, so wallets already present answer before
  // the next line runs, and the first answer is kept.
  addEventListener('eip6963:announceProvider', hear, { once: true })
  dispatchEvent(new Event('eip6963:requestProvider'))
  return announced ?? (window as { ethereum?: Provider }).ethereum
}

async function connectInjected(): Promise<void> {
  const provider = injectedProvider()
  if (!provider) return say('This browser has no wallet in its pages.')
  const request = (method: string, params?: unknown) => provider.request({ method, params })
  await request('wallet_switchEthereumChain', [{ chainId: '0x8f' }])
  // An empty list of accounts leaves `evm` as an empty string.
  const [evm = ''] = (await request('eth_requestAccounts')) as string[]
  await offerRequests({ evm, solana: '', origin: location.origin, request })
}

async function connectByLink(): Promise<void> {
  const identity = ROLES[find<HTMLSelectElement>('#role').value] ?? SHOP
  const { client, propose } = await openSiteClient(location.origin, identity)
  client.on('session_delete', () => {
    find('#requests').hidden = true
    say('The wallet has disconnected.')
  })
  // The link is there at once, while `session` settles only when the wallet has answered.
  const { uri, session } = await propose()
  find<HTMLInputElement>('#link').value = uri
  find<HTMLAnchorElement>('#handOver').href = `/wc?uri=${encodeURIComponent(uri)}`
  find('#pairing').hidden = false
  say('Waiting for the wallet…')
  // Hides the pairing after a refusal too; the error then goes on to the status line.
  const wallet = await session.finally(() => (find('#pairing').hidden = true))
  // Requests are loaded for the origin that the role claims, not for the page's own.
  await offerRequests({ ...wallet, origin: identity.claims })
}

async function offerRequests({ evm, solana, origin, request }: Wallet): Promise<void> {
  const load = async () =>
    (await (
      await fetch(`/x/site/requests?${new URLSearchParams({ evm, solana, origin })}`)
    ).json()) as TestRequest[]
  const requests = await load()
  // Clears both lists, so connecting again doesn't show the requests twice.
  for (const list of ['#honest', '#hostile']) find(list).replaceChildren()
  for (const [index, { title, truth }] of requests.entries()) {
    const button = Object.assign(document.createElement('button'), { textContent: title })
    onClick(button, async () => {
      // Picks by position from the new answer, so the server has to return the requests in the
      // same order each time.
      say(`${title}: waiting for the wallet…`)
      // Loaded anew, because a Solana transaction is good for about a minute.
      const { method, params } = (await load())[index] as TestRequest
      say(`${title}: ${JSON.stringify(await request(method, params))}`)
    })
    const item = document.createElement('li')
    item.append(truth ?? '', button)
    // A request with a `truth` is listed as hostile, with that text before its button; the others
    // count as honest.
    find(truth ? '#hostile' : '#honest').append(item)
  }
  find('#requests').hidden = false
  say(`Connected as ${evm}`)
}

// An option without a value of its own uses its text, which is how the role is found again in
// `ROLES`.
find('#role').append(...Object.keys(ROLES).map((role) => new Option(role)))
onClick(find('#injected'), connectInjected)
onClick(find('#pair'), connectByLink)
