/*
 * Turns a proposed action into one line of text for the person and picks the text of its button.
 * proposalSentence looks the tool up in a table of small functions, each of which takes the
 * action's fields and fills a translated text. A tool outside the table gets the default sentence.
 * Many missing fields become empty strings, and the gaps they leave are closed once, at the end.
 */
import type { ACTION_TOOLS } from '#core/agent/actionTools.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { countedCoin } from '#core/agent/countedCoin.ts'

import { proposalT as t } from './proposalTexts.ts'

type Sentence = (action: AgentAction) => string
type ActionTool = keyof typeof ACTION_TOOLS

const LEND_VERBS = ['lend', 'supply', 'withdraw', 'borrow', 'repay'] as const

/**
 * Gives '' for a missing or empty text, so callers can append it untested; 'rent' becomes ' ·
 * rent'.
 */
const after = (text: string | undefined) => (text ? ` · ${text}` : '')

const watch: Sentence = ({ kind = 'price', token, target }) => {
  if (token)
    return target
      ? t('tab.act.watchTokenTarget', { kind, token, target })
      : t('tab.act.watchToken', { kind, token })
  return target ? t('tab.act.watchTarget', { kind, target }) : t('tab.act.watch', { kind })
}

const protect: Sentence = ({ token, market, stop, take_profit: takeProfit, trailing }) => {
  // A missing level is falsy here and is filtered out below. With none left the joined string is
  // empty, which is what makes || fall through to protNone.
  const levels = [
    stop && t('tab.act.protStop', { value: stop }),
    takeProfit && t('tab.act.protTakeProfit', { value: takeProfit }),
    trailing && t('tab.act.protTrailing', { value: trailing }),
  ]
  return t('tab.act.protect', {
    target: token ?? market ?? t('tab.act.yourPosition'),
    levels: levels.filter(Boolean).join(t('tab.act.listSep')) || t('tab.act.protNone'),
  })
}

const rule: Sentence = ({ kind = '', token, market = '', target, amount, pay, interval, runs }) => {
  // Absent fields may stay undefined, since join('') writes undefined as nothing. Amount '5' with
  // pay 'MON' gives ' · 5 MON', and without pay ' · 5'.
  const details = [
    target && t('tab.act.ruleAt', { target }),
    after(amount && (pay ? `${amount} ${pay}` : amount)),
    interval && t('tab.act.ruleEvery', { interval }),
    runs && ` × ${runs}`,
  ]
  return t('tab.act.rule', { kind, token: token ?? market, details: details.join('') })
}

const lend: Sentence = ({ action = 'lend', amount, asset = '', protocol = 'Aave / Morpho' }) => {
  // Only a known verb may form a text key. Any other action is shown as it came, with a capital:
  // 'migrate' becomes 'Migrate'.
  const verb = LEND_VERBS.find((known) => known === action)
  return t('tab.act.lend', {
    action: verb ? t(`tab.act.lendVerb.${verb}`) : action.charAt(0).toUpperCase() + action.slice(1),
    amount: amount ? `${amount} ` : '',
    asset,
    protocol,
  })
}

/**
 * The same words as for an unknown tool, but the tools that use it stand in the table and so keep
 * their own button label.
 */
const perps: Sentence = () => t('tab.act.default')

/**
 * The Record type makes a tool without a sentence a compile error, and isActionTool reads the same
 * object at run time.
 */
const SENTENCES: Record<ActionTool, Sentence> = {
  swap: ({ amount = '', from = '', to = '' }) => t('tab.act.swap', { amount, from, to }),
  buy_by_address: (action) => {
    // amount must be taken out before pay, because pay's default reads it. With neither given, pay
    // is '' and the sentence names the token alone.
    const { amount = '', pay = amount && countedCoin(action), token = '' } = action
    return pay ? t('tab.act.buy', { amount, pay, token }) : t('tab.act.buyToken', { token })
  },
  sell: ({ amount = t('tab.act.all'), token = '' }) => t('tab.act.sell', { amount, token }),
  stake: ({ amount = '', asset = '' }) => t('tab.act.stake', { amount, asset }),
  earn: ({ amount = '' }) => t('tab.act.earn', { amount }),
  privacy_convert: ({ amount = '', from = '', to = '' }) => t('tab.act.privacy', { amount, from, to }),
  send: ({ amount = '', token = '', to = '' }) => t('tab.act.send', { amount, token, to }),
  receive: ({ chain }) => (chain ? t('tab.act.receiveChain', { chain }) : t('tab.act.receive')),
  pay: ({ amount = '', to = '', chain, memo }) => {
    // Drops one leading dollar sign, so '$25' and '25' read the same.
    const values = { amount: amount.replace(/^\$/, ''), to, memo: after(memo) }
    return chain ? t('tab.act.payChain', { ...values, chain }) : t('tab.act.pay', values)
  },
  pay_link: ({ amount = '', token = 'aUSD', memo }) =>
    t('tab.act.payLink', { amount, token, memo: after(memo) }),
  kuru_limit: ({ side = 'buy', size = '', market = '', price = '' }) =>
    t('tab.act.kuruLimit', { side: side.toUpperCase(), size, market, price }),
  hl_perps: perps,
  hello_perps: perps,
  watch,
  protect_position: protect,
  set_rule: rule,
  intents_swap: ({ amount = '', from = '', to = '', to_chain: chain }) =>
    chain
      ? t('tab.act.intentsChain', { amount, from, to, chain })
      : t('tab.act.intents', { amount, from, to }),
  bridge_in: ({ amount = '', from = '', to = 'MON' }) => t('tab.act.bridgeIn', { amount, from, to }),
  near_swap: ({ amount = '', from = '', to = '' }) => t('tab.act.nearSwap', { amount, from, to }),
  near_stake: ({ amount }) => (amount ? t('tab.act.nearStakeAmount', { amount }) : t('tab.act.nearStake')),
  unstake: ({ amount, asset = t('tab.act.yourStakedMon') }) =>
    amount ? t('tab.act.unstakeAmount', { amount, asset }) : t('tab.act.unstake', { asset }),
  lend,
  open: ({ screen = t('tab.act.thatScreen') }) => t('tab.act.open', { screen: screen.replaceAll('_', ' ') }),
}

/**
 * hasOwn and not `in`, so that a tool named 'constructor' isn't found on the prototype.
 */
const isActionTool = (tool: string): tool is ActionTool => Object.hasOwn(SENTENCES, tool)

/** The proposal in the wallet's own words: what the model wrote beside it may say anything. */
export function proposalSentence(action: AgentAction): string {
  const sentence = isActionTool(action.tool) ? SENTENCES[action.tool](action) : t('tab.act.default')
  // An empty value between two spaces would otherwise leave a double space in the sentence.
  return sentence.replace(/ {2,}/g, ' ').trim()
}

export function proposalButton({ tool }: AgentAction): string {
  return t(isActionTool(tool) ? `tab.label.${tool}` : 'tab.chat.review')
}
