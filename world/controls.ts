/*
 * Serves the control page of a local world and carries out what its forms or JSON commands ask
 * for. A POST path picks an entry of ACTIONS, which works on the shared world or its faults and
 * returns a sentence about the result. A form gets that sentence inside a freshly drawn page, a
 * JSON caller gets it as data. The page is drawn after the action has finished, so its lists of
 * faults and requests show the state the action left behind.
 */
import { faultNames, FAULTS, type Fault, type FaultName, type Faults } from './faults.ts'
import { gift } from './faucet.ts'
import type { FeatureGift, Link } from './ground.ts'
import { escape, page, STYLE } from './page.ts'
import type { Service } from './service.ts'
import type { World } from './world.ts'

interface Controlled {
  world: World
  faults: Faults
  /** What can be funded and paused, with its name. */
  chains: ReadonlyMap<string, { title: string; symbol: string }>
  /**
   * Names a fault can be aimed at, offered in the form after the chains.
   */
  services: readonly string[]
  gifts: readonly FeatureGift[]
  links: readonly Link[]
}

/**
 * A field can be missing, which is why the actions give defaults as they unpack it.
 */
type Form = Partial<Record<string, string>>

/** /world: test money for a person, and the switches of this world for whoever builds it. */
export function controls(controlled: Controlled): Service {
  return async ({ method, path, body, headers }) => {
    if (path === '/page.css') return new Response(STYLE, { headers: { 'content-type': 'text/css' } })
    if (path === '' || path === '/') return show(controlled, '')
    // The path without its slash is the key: /fund finds fund. An unknown key, or a method other
    // than POST, gives undefined instead of a response.
    const act = ACTIONS[path.slice(1)]
    if (!act || method !== 'POST') return undefined
    // A substring test, so “application/json; charset=utf-8” counts too.
    const json = headers.get('content-type')?.includes('json') ?? false
    try {
      // Reading the body happens inside the try, so malformed JSON is answered like a failed
      // action: status 400 with the message.
      const told = await act(read(body, json), controlled)
      return json ? Response.json({ told }) : show(controlled, told)
    } catch (error) {
      const told = error instanceof Error ? error.message : String(error)
      return json ? Response.json({ error: told }, { status: 400 }) : show(controlled, told)
    }
  }
}

/**
 * Values are expected as text in both formats, and the cast checks nothing. When a form repeats a
 * field, its last value wins.
 */
const read = (body: string, json: boolean): Form =>
  json ? (JSON.parse(body) as Form) : Object.fromEntries(new URLSearchParams(body))

/** What a form or a command can do. Each answers with what is now true. */
const ACTIONS: Readonly<Record<string, (form: Form, controlled: Controlled) => Promise<string> | string>> = {
  fund: async ({ address = '', network, amount, token }, { world, chains, gifts }) => {
    const to = address.trim()
    // Builds “5 MON on Monad” from a chain's id, an amount and a symbol. Without a symbol it takes
    // the chain's own.
    const tell = (where: string, much: string, what = chains.get(where)?.symbol) =>
      `${much} ${what} on ${chains.get(where)?.title}`
    // With a network and an amount this is one exact payment. The page's own form sends just an
    // address and so goes on to the gifts below.
    if (network && amount) {
      // A blank token has to become undefined here, because default parameters such as the symbol
      // in tell apply to undefined alone.
      await world.fund(network, to, amount, token || undefined)
      return `Paid ${tell(network, amount, token || undefined)}.`
    }
    const paid = (await gift(world, to)).map((one) => tell(...one))
    // Features add gifts of their own. The pattern in form decides by the look of the address
    // whether one applies, and its title joins the list of what was paid.
    for (const { form, title, give } of gifts) {
      if (!form.test(to)) continue
      await give(to)
      paid.push(title)
    }
    return paid.length === 0 ? 'No chain here has addresses like this.' : `Paid:\n${paid.join('\n')}`
  },
  fault: ({ service = '', fault = '', times }, { world }) => {
    if (!(fault in FAULTS)) throw new Error(`There is no fault “${fault}”.`)
    // The spread makes a new object, so setting times leaves the shared FAULTS entry as it was.
    // Without times the fault strikes once.
    world.fault(service, { ...FAULTS[fault as FaultName], times: times ? Number(times) : 1 })
    return `${service} will go wrong: ${fault}.`
  },
  heal: (_form, { faults }) => {
    for (const { end } of faults.active()) end()
    return 'Everything works.'
  },
  mining: async ({ network = '', on }, { world, chains }) => {
    // Form values are text, so “true” starts the blocks and other values, or none, stop them.
    await world.mining(network, on === 'true')
    return `${chains.get(network)?.title ?? network} ${on === 'true' ? 'makes blocks again' : 'makes no blocks: what is sent now waits'}.`
  },
  // The page's button sends no count, so one block is made.
  mine: async ({ network = '', blocks = '1' }, { world }) => {
    await world.mine(network, Number(blocks))
    return `Made ${blocks} block on ${network}.`
  },
  fail: ({ network = '' }, { world, chains }) => {
    world.failNext(network)
    return `The next payment on ${chains.get(network)?.title} fails in its block.`
  },
  price: ({ symbol = '', usd }, { world }) => {
    // Written as a negation so that NaN fails as well: “abc” or a missing price is refused just
    // like 0 or -1.
    if (!(Number(usd) > 0)) throw new Error('A price is a number above 0.')
    world.price(symbol.trim(), Number(usd))
    return `${symbol} costs $${usd} from now on, in every feed and oracle.`
  },
  advance: async ({ minutes = '60' }, { world }) => {
    // Minutes become milliseconds: 60 gives 3_600_000.
    await world.advance(Number(minutes) * 60_000)
    return `It is ${minutes} minutes later.`
  },
}

/**
 * Names a fault by the keys that say what goes wrong, leaving out on and times.
 */
const kinds = (fault: Fault) =>
  Object.keys(fault)
    .filter((key) => key !== 'on' && key !== 'times')
    .join(', ')

function show({ faults, chains, services, links, world }: Controlled, told: string): Response {
  // Turns pairs of value and label into options, escaping both because they end up in HTML.
  const options = (names: Iterable<readonly [string, string]>) =>
    [...names].map(([value, name]) => `<option value="${escape(value)}">${escape(name)}</option>`).join('')
  const networks = options([...chains].map(([id, { title }]) => [id, title]))
  // A fault still active also keeps its section of the page unfolded and brings up the button that
  // mends everything.
  const broken = faults
    .active()
    .map(({ service, fault, left }) => `<li>${escape(service)}: ${escape(kinds(fault))}, ${left} more</li>`)
  // The last 30 requests, newest first. One without named calls shows its method and the first 60
  // characters of its URL, and one that has not ended shows “…”.
  const latest = world.requests
    .slice(-30)
    .toReversed()
    .map(
      ({ service, method, url, calls, ended }) =>
        `<li><span>${escape(calls.join(', ') || `${method} ${url.slice(0, 60)}`)}</span><span>${escape(service)} ${ended ?? '…'}</span></li>`,
    )
  return page(
    'Test money',
    `<p>For any address on this local world. It is worth nothing anywhere else.</p>
<form method="post" action="/world/fund">
  <label for="address">Address</label>
  <input id="address" name="address" required autofocus autocomplete="off" spellcheck="false" placeholder="0x…">
  <button class="main">Send test money</button>
</form>
<p role="status">${escape(told)}</p>
<p><a href="/">Open the wallet</a></p>
${links.map(({ title, path }) => `<p><a href="${escape(path)}">${escape(title)}</a></p>`).join('')}
<details${broken.length > 0 ? ' open' : ''}>
<summary>Make something go wrong</summary>
<form method="post" action="/world/fault">
  <label for="service">Who</label>
  <select id="service" name="service">${options([...chains].map(([id, { title }]) => [id, `${title}, all nodes`]))}${options(services.map((name) => [name, name]))}</select>
  <label for="fault">What</label>
  <select id="fault" name="fault">${options(faultNames())}</select>
  <div class="pair"><div><label for="times">How often</label>
  <input id="times" name="times" type="number" min="1" value="1"></div><button>Break it</button></div>
</form>
${broken.length > 0 ? `<ul>${broken.join('')}</ul><form method="post" action="/world/heal"><button>Mend everything</button></form>` : ''}
</details>
<details>
<summary>Blocks and time</summary>
<form method="post" action="/world/mining">
  <label for="network">Network</label>
  <select id="network" name="network">${networks}</select>
  <p></p>
  <button name="on" value="false">Stop blocks</button>
  <button name="on" value="true">Go on</button>
  <button formaction="/world/mine">Make one block</button>
  <button formaction="/world/fail">Fail the next payment</button>
</form>
<form method="post" action="/world/advance">
  <div class="pair"><div><label for="minutes">Minutes</label>
  <input id="minutes" name="minutes" type="number" min="1" value="60"></div><button>Move time on</button></div>
</form>
</details>
<details>
<summary>Prices</summary>
<form method="post" action="/world/price">
  <label for="symbol">Coin</label>
  <input id="symbol" name="symbol" required value="MON">
  <div class="pair"><div><label for="usd">Dollars</label>
  <input id="usd" name="usd" required inputmode="decimal"></div><button>Set the price</button></div>
</form>
</details>
<details>
<summary>Latest requests</summary>
<ul>${latest.join('')}</ul>
</details>`,
  )
}
