import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { ClassifiedQuote, RouteRequest } from '#swap/core/route.ts'

import { quoteClassified } from './routingFacade.ts'

export interface ExitCheckInput {
  readonly chainId: string
  readonly tokenAddress: string
  readonly tokenDecimals: number
  readonly payToken: string
  readonly payDecimals: number
  readonly payAmountRaw: bigint
  /** What the buy is quoted to bring. */
  readonly expectedOutRaw: bigint
  readonly fromAddress: string
}

export interface ExitVerdict {
  readonly verdict: 'sellable' | 'high-tax' | 'no-exit' | 'unknown'
  /** From 0 to 1. */
  readonly roundTripLoss: number | null
  /** In the person's language. */
  readonly message: string
  readonly blocking: boolean
}

const TRAP_LOSS = 0.6
const HIGH_TAX_LOSS = 0.25

/** A honeypot test: is there a route that sells back what a buy would bring, and at what loss? Never throws. */
export async function exitCheck(
  input: ExitCheckInput,
  quote: (request: RouteRequest) => Promise<ClassifiedQuote> = quoteClassified,
): Promise<ExitVerdict> {
  const { chainId, fromAddress, expectedOutRaw, payAmountRaw } = input
  if (expectedOutRaw <= 0n || payAmountRaw <= 0n) return verdictOf('unknown', t('unchecked'))
  let answer: ClassifiedQuote
  try {
    answer = await quote({
      fromChainId: chainId,
      toChainId: chainId,
      fromToken: input.tokenAddress,
      toToken: input.payToken,
      fromDecimals: input.tokenDecimals,
      toDecimals: input.payDecimals,
      amountRaw: expectedOutRaw,
      fromAddress,
      toAddress: fromAddress,
      slippageBps: 300,
    })
  } catch {
    return verdictOf('unknown', t('unreachable'))
  }
  if (answer.status === 'no-route') return verdictOf('no-exit', t('noRoute'))
  if (answer.status !== 'ok') return verdictOf('unknown', t('unconfirmed'))

  const loss = Math.max(0, Number(payAmountRaw - answer.quotes.best.outAmountRaw) / Number(payAmountRaw))
  if (loss >= TRAP_LOSS) return verdictOf('no-exit', t('trap', { pct: percent(1 - loss) }), loss)
  const pct = percent(loss)
  return loss >= HIGH_TAX_LOSS
    ? verdictOf('high-tax', t('highTax', { pct }), loss)
    : verdictOf('sellable', t('sellable', { pct }), loss)
}

const percent = (share: number) => `${Math.round(share * 100)}%`

function verdictOf(
  verdict: ExitVerdict['verdict'],
  message: string,
  loss: number | null = null,
): ExitVerdict {
  return { verdict, roundTripLoss: loss, message, blocking: verdict === 'no-exit' }
}

const { t } = defineDictionary({
  en: {
    unchecked: "Couldn't check the exit on this token.",
    unreachable: "Couldn't reach a router to check the exit.",
    noRoute:
      'No route exists to sell this token back, even though buying works. That asymmetry is the classic honeypot signature.',
    unconfirmed:
      "Couldn't confirm you'd be able to sell this — the routers didn't answer. Treat it as unverified.",
    trap: 'Selling straight back returns only {pct} of what you put in. That is a trap, not a spread.',
    highTax:
      'This token charges roughly {pct} to get back out. You would need it to rise that much just to break even.',
    sellable:
      'Exit checked — a sell route exists right now, costing about {pct} to round-trip. This is not a safety guarantee; liquidity can be pulled later.',
  },
  zh: {
    unchecked: '无法检查这个代币能否卖出。',
    unreachable: '联系不上报价方，无法检查能否卖出。',
    noRoute: '这个代币能买入，却没有卖出的路径。只能买不能卖是貔貅盘的典型特征。',
    unconfirmed: '报价方没有响应，无法确认能否卖出。把它当作未经验证的代币。',
    trap: '立即卖出只能拿回投入的 {pct}。这不是价差，是陷阱。',
    highTax: '卖出这个代币大约要损失 {pct}。价格要涨这么多才能回本。',
    sellable: '已检查：现在有卖出路径，一买一卖大约损失 {pct}。这不代表安全，流动性以后可能被撤走。',
  },
  ja: {
    unchecked: 'このトークンを売却できるか確認できませんでした。',
    unreachable: '見積もりの提供元につながらず、売却できるか確認できませんでした。',
    noRoute: '購入はできるのに、売却するルートがありません。ハニーポットの典型的な特徴です。',
    unconfirmed: '見積もりの応答がなく、売却できるか確認できませんでした。未検証として扱ってください。',
    trap: 'すぐに売却しても、支払った額の{pct}しか戻りません。価格差ではなく、わなです。',
    highTax: 'このトークンは売却に約{pct}かかります。元を取るだけでも、その分の値上がりが必要です。',
    sellable:
      '今は売却するルートがあり、往復で約{pct}かかります。安全という意味ではありません。流動性はあとで引き上げられることがあります。',
  },
  ko: {
    unchecked: '이 토큰을 팔 수 있는지 확인하지 못했어요.',
    unreachable: '견적 서비스에 연결되지 않아 팔 수 있는지 확인하지 못했어요.',
    noRoute: '살 수는 있는데 되팔 경로가 없어요. 허니팟의 전형적인 특징이에요.',
    unconfirmed: '견적 응답이 없어 팔 수 있는지 확인하지 못했어요. 미검증 토큰으로 봐 주세요.',
    trap: '바로 되팔면 낸 금액의 {pct}만 돌아와요. 가격 차이가 아니라 함정이에요.',
    highTax: '이 토큰은 되팔 때 {pct}쯤 들어요. 그만큼 올라야 본전이에요.',
    sellable:
      '지금은 판매 경로가 있고 사고파는 데 {pct}쯤 들어요. 안전하다는 뜻은 아니에요. 유동성은 나중에 빠질 수 있어요.',
  },
})
