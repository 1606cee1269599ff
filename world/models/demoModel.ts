export interface Message {
  role: string
  content: string
}

/** What a model replies to a conversation. */
export type Model = (messages: readonly Message[]) => string

type Call = Record<string, string | undefined>

const RESULT = 'Tool result:\n'
const AMOUNT = String.raw`\$?([\d.,]+)`

/** A question, and the tool calls that answer it, one in each reply. */
const QUESTIONS: readonly (readonly [string, (...words: (string | undefined)[]) => Call[]])[] = [
  [
    `send ${AMOUNT} (\\w+) to (\\S+)`,
    (amount, token, to) => [
      { tool: 'portfolio', filter: token },
      { tool: 'send', token, amount, to },
    ],
  ],
  [
    `(?:swap|convert) ${AMOUNT} (\\w+) (?:for|to|into) (\\w+)`,
    (amount, from, to) => [
      { tool: 'quote', from, to, amount },
      { tool: 'swap', from, to, amount },
    ],
  ],
  [
    `how (?:much|many) (\\w+) .*?${AMOUNT} (\\w+)`,
    (to, amount, from) => [{ tool: 'quote', from, to, amount }],
  ],
  [
    `(buy|sell) ${AMOUNT} (\\w+) at ${AMOUNT} on kuru`,
    (side, size, base, price) => [
      { tool: 'kuru_limit', market: `${base}/USDC`, side: side?.toLowerCase(), price, size },
    ],
  ],
  [`pay ${AMOUNT} to (\\S+)`, (amount, to) => [{ tool: 'pay', amount, to }]],
  [`sell (?:my |all )?(?:${AMOUNT} )?(\\w+)`, (amount, token) => [{ tool: 'sell', token, amount }]],
  [
    String.raw`buy .*?(\w{32,44})`,
    (token) => [
      { tool: 'scan', token },
      { tool: 'buy_by_address', token },
    ],
  ],
  [String.raw`(?=.*(?:scan|safe|scam)).*?(\w{32,44})`, (token) => [{ tool: 'scan', token }]],
  [String.raw`my (\w+) address`, (chain) => [{ tool: 'address', chain }]],
  [String.raw`price of (\w+)`, (query) => [{ tool: 'search', query }]],
  [String.raw`news (?:about|on) (.+)`, (query) => [{ tool: 'web_search', query }]],
  [
    `(long|short) (\\w+) (\\d+)x with ${AMOUNT}(.*hello ?trade)?`,
    (side, market, leverage, amount, hello) => [
      { tool: hello ? 'hello_perps' : 'hl_perps', market, side: side?.toLowerCase(), leverage, amount },
    ],
  ],
  ['add funds', () => [{ tool: 'open', screen: 'add_funds' }]],
  ['cash out', () => [{ tool: 'open', screen: 'cash_out' }]],
  ['receive|deposit', () => [{ tool: 'receive' }]],
  ['trending|moving', () => [{ tool: 'trending' }]],
  ['position|liquidat', () => [{ tool: 'positions' }]],
  ['rules|armed', () => [{ tool: 'rules' }]],
  ['recent|history', () => [{ tool: 'activity' }]],
  [String.raw`hold|\bown\b|balance|portfolio|worth|biggest|have`, () => [{ tool: 'portfolio' }]],
]

const HELP =
  'I am the local stand-in for a cloud model. Try "What do I hold?", "What is the price of SOL?", "What is my bitcoin address?", "Swap 10 MON for USDC" or "Send 1 MON to alice.eth".'

/** Knows a few plain questions, and answers them with the wallet's real tools. */
export const demoModel: Model = (messages) => {
  const asked = messages.filter(({ role }) => role === 'user').map(({ content }) => content)
  const at = asked.findLastIndex((text) => !text.startsWith(RESULT))
  const results = asked.slice(at + 1)
  const call = callsFor((asked[at] ?? '').trim().replace(/[.?!]+$/, ''))[results.length]
  if (call) return JSON.stringify(call)
  const last = results.at(-1)
  return last ? `Here is what I found.\n\n${factsOf(last)}` : HELP
}

function callsFor(question: string): Call[] {
  for (const [pattern, calls] of QUESTIONS) {
    const match = new RegExp(pattern, 'i').exec(question)
    if (match) return calls(...match.slice(1))
  }
  return []
}

/** A result without its frame and without what it tells the model to do. */
function factsOf(result: string): string {
  const body = result.slice(RESULT.length, result.lastIndexOf('\n\n'))
  const framed = /^<(?:data.*\n.*|untrusted.*(?:\n.*){3})\n([^]*)\n<\//.exec(body)?.[1]
  return (framed ?? body).replace(/^(?:Give it exactly|This is a quote|Kuru resting).*/gm, '').trim()
}
