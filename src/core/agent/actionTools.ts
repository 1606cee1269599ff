import { type ToolEntry, agentParam, wordStarts, words } from './toolEntry.ts'
import { AGENT_PERPS_SIDES, AGENT_SCREENS, AGENT_TRADE_SIDES } from './toolLists.ts'

const required = true

/** Proposals: each opens its panel filled in, and the person decides there. */
export const ACTION_TOOLS = {
  swap: {
    group: 'trade',
    core: true,
    panel: 'swap',
    params: [
      agentParam('from', 'symbol you hold', { required }),
      agentParam('to', 'symbol or contract address', { required }),
      agentParam('amount', 'amount of `from`'),
    ],
    summary: 'Propose a swap of a held token for another.',
    triggers: words(/swap|convert|exchange|trade .*\b(?:for|to|into)|ape/),
  },
  buy_by_address: {
    group: 'trade',
    core: true,
    panel: 'buyca',
    params: [
      agentParam('token', 'contract address or mint', { required }),
      agentParam('pay', 'symbol you hold'),
      agentParam('amount', 'amount of `pay`'),
    ],
    summary: 'Propose buying a token by contract address, paying with a held asset.',
    triggers: words(/buy|snipe|ape|purchase|get me/),
  },
  sell: {
    group: 'trade',
    core: true,
    panel: 'sell',
    params: [
      agentParam('token', 'symbol you hold', { required }),
      agentParam('amount', 'amount, or omit for all'),
    ],
    summary: 'Propose selling a holding back to the home base.',
    triggers: words(/sell|dump|cash out of|exit|get rid of|liquidate my/),
  },
  kuru_limit: {
    group: 'trade',
    panel: 'kuru',
    params: [
      agentParam('market', 'book', {
        required,
        enum: [
          'MON/USDC',
          'WETH/USDC',
          'cbBTC/USDC',
          'XAUt0/USDC',
          'NVDAx/USDC',
          'TSLAx/USDC',
          'SPYx/USDC',
          'QQQx/USDC',
          'EWYx/USDC',
        ],
      }),
      agentParam('side', 'buy or sell', { required, enum: AGENT_TRADE_SIDES }),
      agentParam('price', 'limit price in the quote asset', { required }),
      agentParam('size', 'amount of the base asset', { required }),
    ],
    summary: 'Propose a resting limit order on Kuru, Monad’s on-chain order book.',
    triggers: wordStarts(/limit|bid|ask|order ?book|kuru|at (?:a price of )?\$?\d/),
  },
  hl_perps: {
    group: 'trade',
    panel: 'hyperliquid',
    receipt: false,
    params: [
      agentParam(
        'market',
        'Hyperliquid ticker: a crypto (BTC, ETH, SOL, HYPE), a stock or index (TSLA, NVDA, SP500), a commodity (GOLD, SILVER) or a currency pair',
        { required },
      ),
      agentParam('side', 'long or short', { required, enum: AGENT_PERPS_SIDES }),
      agentParam('amount', 'margin in USDC'),
      agentParam('leverage', "1 up to the market's own maximum, shown on the ticket"),
    ],
    summary:
      'Propose a leveraged position on Hyperliquid (perps on crypto, stocks, indices, commodities and currencies; amount = margin in USDC already deposited there).',
    triggers: words(
      /perps?|perpetuals?|futures|leveraged?|\d+ ?x|hyper ?liquid|long|short|tesla|tsla|nvidia|nvda|s&p|sp500|nasdaq|gold|silver|oil/,
    ),
  },
  hello_perps: {
    group: 'trade',
    panel: 'hellotrade',
    params: [
      agentParam('market', 'HelloTrade market: a stock, ETF, commodity or crypto ticker', {
        required,
        enum: ['TSLA', 'NVDA', 'AMZN', 'SPY', 'QQQ', 'EWY', 'XAU', 'XAG', 'BTC', 'ETH', 'SOL'],
      }),
      agentParam('side', 'long or short', { required, enum: AGENT_PERPS_SIDES }),
      agentParam('amount', 'margin in USDC'),
      agentParam('leverage', '1 up to the market maximum (TSLA 10, NVDA 20, SPY 50, BTC 40)'),
    ],
    summary:
      'Propose a leveraged position on HelloTrade (stocks, ETFs, gold, silver, crypto perps on Monad; amount = margin in USDC).',
    triggers: words(
      /tesla|tsla|nvidia|nvda|amazon|amzn|spy|s&p|qqq|nasdaq|gold|xau|silver|xag|stock perp|hello ?trade|(?:short|long) (?:a )?stock/,
    ),
  },
  stake: {
    group: 'earn',
    core: true,
    panel: 'stake',
    params: [
      agentParam('asset', 'what to stake', { required, enum: ['MON', 'SOL', 'ETH'] }),
      agentParam('amount', 'amount'),
    ],
    summary: 'Propose liquid-staking a holding for yield.',
    triggers: words(/stake|staking/),
  },
  unstake: {
    group: 'earn',
    panel: 'stakeexit',
    receipt: false,
    params: [
      agentParam('asset', 'the staked token', { enum: ['shMON', 'aprMON', 'gMON'] }),
      agentParam('amount', 'amount'),
    ],
    summary: 'Open Unstake: shMON instant or queued, aprMON / gMON request then claim.',
    triggers: wordStarts(/un-?stake|withdraw my stake|exit stak/),
  },
  earn: {
    group: 'earn',
    panel: 'earn',
    params: [agentParam('amount', 'USDC amount')],
    summary: 'Propose depositing USDC into non-custodial yield.',
    triggers: words(/earn|yield|put .*\bto work|idle usdc|apy/),
  },
  lend: {
    group: 'earn',
    panel: 'lend',
    receipt: false,
    params: [
      agentParam('action', 'what to do', { required, enum: ['supply', 'withdraw', 'borrow', 'repay'] }),
      agentParam('asset', 'token, e.g. USDC, WMON'),
      agentParam('amount', 'amount'),
      agentParam('protocol', 'market', { enum: ['aave', 'morpho', 'euler', 'curvance'] }),
    ],
    summary:
      'Open lending on Monad (Aave v3 / Morpho, or Euler / Curvance) to supply, borrow, repay or withdraw — health factor shown before every transaction.',
    triggers: words(/lend|borrow|repay|supply|collateral|aave|morpho|euler|curvance|loan/),
  },
  send: {
    group: 'move',
    core: true,
    panel: 'send',
    params: [
      agentParam('token', 'symbol you hold', { required }),
      agentParam('amount', 'amount'),
      agentParam('to', 'address, ENS .eth, SNS .sol or .near name', { required }),
      agentParam('chain', 'network, if the user names one'),
    ],
    summary: 'Propose a native send to an address or name.',
    triggers: words(/send|transfer|withdraw to/),
  },
  pay: {
    group: 'move',
    panel: 'pay',
    params: [
      agentParam('amount', 'dollars', { required }),
      agentParam('to', 'their address on that chain', { required }),
      agentParam('chain', 'chain the payee is on'),
      agentParam('memo', 'optional note'),
    ],
    summary:
      'Propose paying someone in dollars (aUSD on Monad) to an address on ANY chain — they receive aUSD on Monad or USDC there; the wallet routes and shows the cost.',
    triggers: words(/pay|invoice|\$\d+ to/),
  },
  pay_link: {
    group: 'move',
    panel: 'pay',
    params: [
      agentParam('amount', 'amount', { required }),
      agentParam('token', 'what to park', { enum: ['aUSD', 'USDC', 'MON'] }),
      agentParam('memo', 'optional note'),
    ],
    summary:
      'Propose a pay link: park aUSD (or USDC/MON) under a one-time key so anyone with the link — even without a wallet — can claim it gas-free.',
    triggers: words(/pay ?link|gift|no wallet|doesn['’]?t have a wallet|claim link/),
  },
  receive: {
    group: 'move',
    panel: 'receive',
    receipt: false,
    params: [agentParam('chain', 'optional chain name; omit for home base')],
    summary: 'Open a receive address / QR.',
    triggers: words(/receive|deposit|qr|my address/),
  },
  privacy_convert: {
    group: 'move',
    panel: 'privacy',
    params: [
      agentParam('from', 'symbol you hold', { required }),
      agentParam('to', 'privacy coin', { required, enum: ['XMR', 'ZEC'] }),
      agentParam('amount', 'amount'),
      agentParam('address', "optional destination; defaults to the user's own"),
    ],
    summary: 'Propose converting a holding into Monero/Zcash (delinked).',
    triggers: wordStarts(/private|privacy|monero|xmr|zcash|zec|delink|anonym/),
  },
  intents_swap: {
    group: 'cross-chain',
    panel: 'intents',
    params: [
      agentParam('from', 'symbol you hold', { required }),
      agentParam('from_chain', 'chain it is held on, if ambiguous'),
      agentParam('to', 'symbol to receive', { required }),
      agentParam('to_chain', 'chain to receive on', { required }),
      agentParam('amount', 'amount of `from`'),
    ],
    summary:
      'Propose a NEAR Intents swap: any held asset (incl. BTC, ZEC, LTC, DOGE, XRP, NEAR) into any asset on any chain, one deposit, solver-filled.',
    triggers: words(
      /intents?|cross[- ]?chain|bridge|to (?:bitcoin|btc|near|zcash|solana|base|arbitrum|ethereum|tron|ton|sui|aptos|doge|xrp)/,
    ),
  },
  bridge_in: {
    group: 'cross-chain',
    panel: 'bridgein',
    receipt: false,
    params: [
      agentParam('from', 'coin to bring in', {
        required,
        enum: ['BTC', 'NEAR', 'ZEC', 'XMR', 'LTC', 'DOGE'],
      }),
      agentParam('to', 'what to receive on Monad', { enum: ['MON', 'USDC', 'USDT0'] }),
      agentParam('amount', 'amount of `from`'),
    ],
    summary:
      "Open Bridge in: Bitcoin, NEAR, Zcash, Monero, Litecoin or Dogecoin from the wallet's own balance into MON / USDC / USDT0 on Monad, best of two rails.",
    triggers: words(
      /bridge in|into monad|(?:btc|bitcoin|monero|xmr|zec|zcash|ltc|litecoin|doge|dogecoin) (?:to|into|→) (?:mon|monad|usdc)/,
    ),
  },
  near_swap: {
    group: 'cross-chain',
    panel: 'nearswap',
    params: [
      agentParam('from', 'NEAR or a NEAR token you hold', { required }),
      agentParam('to', 'NEAR or a NEAR token', { required }),
      agentParam('amount', 'amount of `from`'),
    ],
    summary:
      'Propose a swap on NEAR itself (Rhea): NEAR ⇄ any NEAR token, token ⇄ token, or the NEAR ⇄ wNEAR wrap.',
    triggers: words(/on near|near (?:to|into|for)|(?:to|into|for) near|rhea|ref finance|wnear|stnear/),
  },
  near_stake: {
    group: 'cross-chain',
    panel: 'nearstake',
    receipt: false,
    params: [
      agentParam('action', 'stake or unstake', { enum: ['stake', 'unstake'] }),
      agentParam('amount', 'NEAR to stake, or stNEAR / NEAR to unstake'),
      agentParam('method', 'liquid = Meta Pool stNEAR, validator = native staking with one validator', {
        enum: ['liquid', 'validator'],
      }),
      agentParam('instant', 'for a Meta Pool unstake: instant (small fee) or delayed (~2-3 days, no fee)', {
        enum: ['instant', 'delayed'],
      }),
      agentParam('validator', 'validator pool account id, e.g. astro-stakers.poolv1.near'),
    ],
    summary:
      'Open NEAR staking pre-filled: stake or unstake with Meta Pool (stNEAR; unstake instant for a fee or delayed), or stake with a chosen validator natively.',
    triggers: words(
      /stake (?:my )?near|unstake (?:my )?(?:st)?near|meta ?pool|stnear|validator|liquid unstake/,
    ),
  },
  protect_position: {
    group: 'automate',
    panel: 'orders',
    params: [
      agentParam('token', 'symbol or address they hold'),
      agentParam('stop', 'stop price'),
      agentParam('take_profit', 'take-profit price'),
      agentParam('trailing', 'trailing percent'),
      agentParam('fraction', 'share of the position: 0.5 or 50%'),
    ],
    summary:
      'Propose protecting a holding: a stop-loss, a take-profit, both as a bracket, or a trailing stop — watched on the device, run by autopilot on Monad or confirmed by the user.',
    triggers: wordStarts(/protect|stop[- ]?loss|stop me out|take[- ]?profit|trailing|bracket|tp\b|sl\b/),
  },
  set_rule: {
    group: 'automate',
    panel: 'orders',
    params: [
      agentParam('kind', 'which rule', {
        required,
        enum: ['stop', 'take_profit', 'oco', 'trailing', 'limit', 'dca'],
      }),
      agentParam('token', 'symbol or address'),
      agentParam('side', 'buy or sell', { enum: AGENT_TRADE_SIDES }),
      agentParam('target', 'trigger price'),
      agentParam('stop', 'stop price'),
      agentParam('take_profit', 'take-profit price'),
      agentParam('trailing', 'trailing percent'),
      agentParam('amount', 'amount to spend or sell'),
      agentParam('pay', 'what to spend, default USDC'),
      agentParam('interval', 'dca cadence', { enum: ['1h', '6h', '1d', '1w'] }),
      agentParam('runs', 'number of dca buys'),
      agentParam('fraction', 'share of the position'),
    ],
    summary:
      'Propose a conditional order the wallet watches locally: stop | take_profit | oco | trailing | limit (buy below / sell above) | dca (amount every interval, N runs).',
    triggers: words(
      /dca|every (?:day|week|hour)|recurring|if it (?:dips|drops|hits|reaches)|when it (?:hits|reaches)|buy the dip|sell half at/,
    ),
  },
  watch: {
    group: 'automate',
    panel: 'limits',
    receipt: false,
    params: [
      agentParam('kind', 'which alert', { required, enum: ['price', 'momentum', 'graduating', 'copytrade'] }),
      agentParam('token', 'contract/mint, or the wallet to copy'),
      agentParam('chain', 'where', { enum: ['monad', 'solana'] }),
      agentParam('side', 'buy or sell', { enum: AGENT_TRADE_SIDES }),
      agentParam('target', 'price, for kind=price'),
      agentParam('amount', 'size of the buy the alert proposes'),
    ],
    summary:
      "Propose an alert that watches while you're away: a price trigger, a launchpad radar (momentum / graduating), or copy-trading a wallet. Fires a push you approve.",
    triggers: wordStarts(
      /alert|notify|tell me when|ping me|watch|copy ?trade|copy this wallet|radar|graduat/,
    ),
  },
  open: {
    group: 'navigate',
    panel: 'screen',
    receipt: false,
    params: [agentParam('screen', 'which screen', { required, enum: AGENT_SCREENS })],
    summary:
      'Open a wallet screen that has no tool of its own: the Terminal, Positions, stocks, liquidity, fixed yield, Solana yield, confidential balances, Tavrisk, cash-out, add funds, launch a coin, connect an app, apps, browser, receipts, orders, alerts, NFTs, settings.',
    triggers: words(
      /open|show me|take me to|go to|where is|where do i|terminal|liquidity|pendle|fixed yield|confidential|tavrisk|cash ?out|off-?ramp|add funds|on-?ramp|launch (?:a |my )?(?:coin|token)|walletconnect|connect (?:an? )?app|nfts?|settings|receipts/,
    ),
  },
} satisfies Record<string, ToolEntry>
