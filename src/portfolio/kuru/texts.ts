/*
 * Holds the messages shown when a Kuru market's on-chain parameters are refused, in English,
 * Chinese, Japanese and Korean. The languages share one set of keys, so a new message has to be
 * added to each of them.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * Messages with {label} need the market's label, such as "MON / USDC". `empty` and `precision` go
 * without, because `decodeMarketParams2` throws them and isn't given the row.
 */
export const { t: kuruMarketT } = defineDictionary({
  en: {
    empty: 'Kuru returned an empty market.',
    precision: 'Kuru market precision is not a power of ten.',
    otherBase: 'Kuru {label}: the book trades a different base token than expected.',
    otherQuote: 'Kuru {label}: the book trades a different quote token than expected.',
    basePrecision: 'Kuru {label}: unexpected base precision.',
  },
  zh: {
    empty: 'Kuru 返回了一个空的市场。',
    precision: 'Kuru 市场的精度不是 10 的幂。',
    otherBase: 'Kuru {label}：盘口交易的基础代币与预期不符。',
    otherQuote: 'Kuru {label}：盘口使用的计价代币与预期不符。',
    basePrecision: 'Kuru {label}：基础代币的精度与预期不符。',
  },
  ja: {
    empty: 'Kuruから空の市場が返されました。',
    precision: 'Kuruの市場の精度が10の累乗ではありません。',
    otherBase: 'Kuru {label}：板で売買されるトークンが想定と違います。',
    otherQuote: 'Kuru {label}：板の決済トークンが想定と違います。',
    basePrecision: 'Kuru {label}：数量の精度が想定と違います。',
  },
  ko: {
    empty: 'Kuru가 빈 마켓을 돌려줬어요.',
    precision: 'Kuru 마켓의 정밀도가 10의 거듭제곱이 아니에요.',
    otherBase: 'Kuru {label}: 호가창에서 거래되는 토큰이 예상과 달라요.',
    otherQuote: 'Kuru {label}: 호가창의 결제 토큰이 예상과 달라요.',
    basePrecision: 'Kuru {label}: 수량 정밀도가 예상과 달라요.',
  },
})
