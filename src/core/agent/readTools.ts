/*
 * Defines the tools that only look things up, as rows of the agent's catalogue. A row serves
 * several readers: its key is the name a model must call, its parameters limit what parseToolCall
 * lets through, and the manual prints its summary and parameters. The triggers match the user's
 * wording and pass through `words`, which ties them to word limits and ignores case. The
 * `satisfies` at the end checks each row against ToolEntry and still keeps the exact keys in the
 * type, which a plain annotation would widen to any string.
 */
import { type ToolEntry, agentParam, words } from './toolEntry.ts'

/**
 * Lets the rows write `{ required }` for short. missingParams reports parameters in the order they
 * are listed: a quote with only `from` lacks `to` and `amount`. An optional one may be absent, but
 * a wrong choice still counts as missing: "Gainers" as a feed becomes "gainers", while "hot"
 * becomes empty and is asked about. In the triggers a word must end where its pattern does, so
 * `rug` doesn't match "rugged", and `liquidat\w*` needs its tail to reach "liquidated". `words`
 * rebuilds each pattern from its source, so flags set on a literal here are lost.
 */
const required = true

/** Look-ups: they run without asking, move nothing, and their text goes back to the model. */
export const READ_TOOLS = {
  search: {
    group: 'know',
    core: true,
    params: [agentParam('query', 'name, symbol or contract address', { required })],
    summary: 'Find a token + live price/liquidity.',
    triggers: words(/price|worth|what is|what['’]s|find|look ?up|search|ticker|contract/),
  },
  scan: {
    group: 'know',
    core: true,
    params: [agentParam('token', 'contract address or mint', { required })],
    summary: 'Safety-scan a token (risk flags, liquidity, age).',
    triggers: words(/safe|scam|rug|honeypot|scan|legit|risk|trust/),
  },
  web_search: {
    group: 'know',
    params: [agentParam('query', 'what to look up', { required })],
    summary:
      'Search the web for current information (news, docs, projects). Opt-in — sends the query to a search API.',
    triggers: words(/news|latest|today|announce|happened|article|docs|who is|roadmap/),
  },
  portfolio: {
    group: 'know',
    core: true,
    params: [agentParam('filter', 'optional: a chain or a symbol to narrow to')],
    summary:
      'Every holding on every chain — including Bitcoin, NEAR, Monero and the other non-EVM coins the summary above leaves out — with value and 24h change.',
    triggers: words(
      /holdings?|balances?|portfolio|how much .*\b(?:do i|have)|net ?worth|biggest|largest|dust|moved|up or down|gain|gained|lost|losing/,
    ),
  },
  positions: {
    group: 'know',
    params: [],
    summary: 'Open positions: Aave supply/borrow with health factor, and liquid-staking balances.',
    triggers: words(/positions?|liquidat\w*|health factor|my (?:loans?|debt|borrow)/),
  },
  rules: {
    group: 'know',
    params: [],
    summary: 'The stops, take-profits, limit and DCA rules armed on this device, and their status.',
    triggers: words(
      /my (?:rules?|orders?|stops?|alerts?|dca)|what(?:['’]s| is) armed|(?:open|pending) orders?/,
    ),
  },
  activity: {
    group: 'know',
    params: [],
    summary: "Recent swaps and buys made in this wallet (the device's own ledger).",
    triggers: words(
      /history|recent|recently|last (?:swap|trade|buy|transaction)|what did i|activity|transactions?/,
    ),
  },
  address: {
    group: 'know',
    params: [agentParam('chain', 'chain or coin, e.g. bitcoin, solana, near, monad', { required })],
    summary: "The user's own receive address on one chain, as text.",
    triggers: words(/my .*\baddress|address (?:for|on)|where do i (?:send|deposit)/),
  },
  quote: {
    group: 'know',
    core: true,
    params: [
      agentParam('from', 'symbol the user holds', { required }),
      agentParam('to', 'symbol or contract address', { required }),
      agentParam('amount', 'amount of `from`', { required }),
    ],
    summary:
      'A live swap quote from the routing engine — how much they would receive, by which route — without opening anything.',
    triggers: words(
      /how (?:much|many).{0,40}(?:would|will|do|can|could) i (?:get|receive)|quote|rate|what would .*\bget|best route|convert .*\bto|worth in/,
    ),
  },
  intents_quote: {
    group: 'know',
    params: [
      agentParam('from', 'symbol the user holds', { required }),
      agentParam('from_chain', 'chain it is held on, if ambiguous'),
      agentParam('to', 'symbol to receive', { required }),
      agentParam('to_chain', 'chain to receive on', { required }),
      agentParam('amount', 'amount of `from`', { required }),
    ],
    summary:
      'A live NEAR Intents (1Click) quote for any asset into any asset on another chain, incl. BTC, ZEC, DOGE, XRP, NEAR.',
    triggers: words(/intents?|1click|solvers?/),
  },
  trending: {
    group: 'know',
    params: [
      agentParam('chain', 'chain to look at, default monad'),
      agentParam('feed', 'which list', { enum: ['trending', 'gainers', 'new', 'volume'] }),
    ],
    summary:
      'What is moving on a chain right now: trending pools, top gainers, new listings or top volume — each with risk flags.',
    triggers: words(
      /trending|gainers?|movers?|hot|pumping|new (?:coins?|tokens?|listings?|launches)|top (?:coin|token|volume)|what(?:['’]s| is) (?:moving|popular)/,
    ),
  },
} satisfies Record<string, ToolEntry>
