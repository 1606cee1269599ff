import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: limitT } = defineDictionary({
  en: {
    'missed.sell': 'Your rule wants at least {limit} for one {symbol}',
    'missed.sell.now': 'This sale brings about {price}.',
    'missed.buy': 'Your rule pays at most {limit} for one {symbol}',
    'missed.buy.now': 'This one costs about {price}.',
  },
  zh: {
    'missed.sell': '你的规则要求每个 {symbol} 至少卖 {limit}',
    'missed.sell.now': '这笔交易大约只有 {price}。',
    'missed.buy': '你的规则最多以 {limit} 买入 1 个 {symbol}',
    'missed.buy.now': '这笔交易大约要 {price}。',
  },
  ja: {
    'missed.sell': 'ルールの条件は1 {symbol}あたり{limit}以上での売却です',
    'missed.sell.now': 'この取引では約{price}です。',
    'missed.buy': 'ルールの条件は1 {symbol}あたり{limit}以下での購入です',
    'missed.buy.now': 'この取引では約{price}です。',
  },
  ko: {
    'missed.sell': '규칙은 1 {symbol}당 {limit} 이상에 파는 조건이에요',
    'missed.sell.now': '이 거래에서는 약 {price}예요.',
    'missed.buy': '규칙은 1 {symbol}당 {limit} 이하에 사는 조건이에요',
    'missed.buy.now': '이 거래에서는 약 {price}예요.',
  },
})
