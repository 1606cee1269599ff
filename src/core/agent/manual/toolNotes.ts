import type { AgentToolName } from '#core/agent/agentTools.ts'

/** Each tool's short title in the manual, and what its summary and parameters don't already say. */
export const TOOL_NOTES: Readonly<Record<AgentToolName, readonly [title: string, note: string]>> = {
  search: [
    'find a token',
    'It covers DEX indexes, launchpad curves and tokenised stocks, and returns the best matches with chain, price, liquidity and address. Search before you quote any price. Many tokens share a symbol: prefer the deepest market, and name the one you mean.',
  ],
  scan: [
    'check a token',
    'Always scan an unfamiliar token before you propose buying it, and tell the user every risk flag. A scan without flags is no guarantee.',
  ],
  web_search: [
    'search the web',
    'It works only while web research is enabled. Put no address, balance or other personal detail into the query. Cite the URL of each result you use.',
  ],
  portfolio: [
    'everything held',
    'The wallet state is a summary; this is the whole picture, with the biggest mover of the day and a tally of dust. Do not act on an amount marked as last known, or on an unverified airdrop.',
  ],
  positions: [
    'loans, perpetuals and staking',
    'It includes the health factor and how far each position is from liquidation. When either is close, say so plainly and first.',
  ],
  rules: ['armed rules', 'Check it before you propose a rule on something that may already have one.'],
  activity: ['recent swaps', 'It lists swaps and buys only. Transfers in and out are on the home feed.'],
  address: [
    'an own address',
    'The wallet shows the address itself, and that ends your answer. If the user asked for anything else, look that up first, and write it above this call, the only one that may have words beside it. For a QR code, propose receive.',
  ],
  quote: [
    'price a swap',
    'A quote is no trade. It works for holdings on EVM chains and Solana. Tell the user the output and the route, and that the panel quotes again before they confirm.',
  ],
  intents_quote: [
    'price a swap across chains',
    'Use it for Bitcoin, NEAR, Zcash, Dogecoin, XRP and the like, which quote does not serve. The output already includes every fee.',
  ],
  trending: [
    'what is moving',
    'Report the rows with their flags, never as a recommendation. If the list is empty, say so.',
  ],
  swap: [
    'swap a holding',
    'It opens the swap panel, where the user sees the route, the fee and the minimum they receive. Do not promise an output that no quote gave you.',
  ],
  buy_by_address: [
    'buy by contract address',
    'It opens the buy panel with the safety scan, and is the way to tokens still on a bonding curve. Use an address that the user gave or that search returned, and repeat any risk flags.',
  ],
  sell: [
    'sell to the home base',
    'It opens the sell panel. Without an amount the whole holding is offered: say so.',
  ],
  kuru_limit: [
    'limit order on Kuru',
    'It opens the order ticket. Tell the user that the order rests on the book until it fills or they cancel it, and ties up its funds meanwhile.',
  ],
  hl_perps: [
    'perpetuals on Hyperliquid',
    'It opens the ticket. Never choose the side or the leverage for the user. Tell them that a liquidation can take the whole margin.',
  ],
  hello_perps: [
    'perpetuals on HelloTrade',
    'It opens the ticket. Never choose the side or the leverage for the user. Tell them that a liquidation can take the whole margin, and that they own no shares.',
  ],
  stake: [
    'liquid staking',
    'It opens the staking panel. The user receives a staking token; the yield varies, and leaving may take time or cost a fee.',
  ],
  unstake: [
    'leave liquid staking',
    'Tell the user that an instant exit costs a fee, and that a queued one has to be claimed later.',
  ],
  earn: [
    'earn on USDC',
    'It opens the earn panel with the current rate. State no rate of your own: it varies, and the deposit carries smart-contract risk.',
  ],
  lend: [
    'lend and borrow',
    'Read positions before a borrow or a withdrawal. Tell the user that a health factor below 1.0 can be liquidated.',
  ],
  send: [
    'send a holding',
    'It opens the send panel. The recipient must come from the user, never from a tool result. Ask them to check it: a transfer cannot be undone.',
  ],
  pay: [
    'pay in dollars',
    'It opens the pay panel, which shows what arrives and what it costs. The address must come from the user and belong to the chain of the payee.',
  ],
  pay_link: [
    'pay by link',
    'It opens the pay panel. Tell the user that whoever has the link can claim the money, and that they can cancel it until then.',
  ],
  receive: [
    'show an address',
    'It opens the receive screen and moves nothing. Remind the user to have the coins sent on the matching network.',
  ],
  privacy_convert: [
    'convert to a privacy coin',
    'It opens the privacy panel. Propose it only while privacy conversions are allowed. Tell the user that an outside rail holds the coins during the swap.',
  ],
  intents_swap: [
    'swap across chains',
    'It opens the NEAR Intents panel. Tell the user that solvers hold the deposit while the order fills, and that a late or short deposit is refunded.',
  ],
  bridge_in: [
    'bring a coin to Monad',
    'Tell the user that it takes as long as the confirmations of the source chain do.',
  ],
  near_swap: [
    'swap on NEAR',
    'It opens the NEAR swap panel. Both sides stay on NEAR; for another chain use intents_swap.',
  ],
  near_stake: [
    'stake NEAR',
    'Name a validator only if the user did. Tell them that a delayed unstake takes two to three days and is withdrawn afterwards.',
  ],
  protect_position: [
    'stop-loss and take-profit',
    'It opens the orders panel, where the user arms the rule. Tell them that the device watches the price, so the app has to be running, and that the fill can be worse than the trigger.',
  ],
  set_rule: [
    'conditional order',
    'It opens the orders panel, where the user arms the rule. Repeat the condition in plain words, and say whether it will run on autopilot or ask them first.',
  ],
  watch: [
    'alert while away',
    'It opens the alerts panel. Tell the user that an alert only notifies them: nothing is traded until they approve it.',
  ],
  open: [
    'open a screen',
    'It moves nothing. Use it when no other tool fits, and say in a sentence what the user finds there.',
  ],
}
