import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: justHootT } = defineDictionary({
  en: {
    notJustHoot: '{token} is not a JustHoot token.',
    otherPlatform: "This token doesn't name the JustHoot launchpad as its platform.",
    setupFailed: "This JustHoot launch never got its pool, so it can't be traded.",
    otherExchange: "This token trades on an exchange ZELVAR doesn't know.",
    oddTax: "This JustHoot token reports a tax outside the launchpad's 0–5% range; ZELVAR won't trade it.",
    noPool: 'This JustHoot launch has no pool yet.',
    otherPool: "The launchpad's pool for this token doesn't hold it.",
  },
  zh: {
    notJustHoot: '{token} 不是 JustHoot 的代币。',
    otherPlatform: '这个代币登记的平台不是 JustHoot。',
    setupFailed: '这个 JustHoot 代币没能建立资金池，无法交易。',
    otherExchange: '这个代币所在的交易所不在 ZELVAR 的支持范围内。',
    oddTax: '这个 JustHoot 代币的税率不在 0–5% 之间，已拒绝交易。',
    noPool: '这个 JustHoot 代币还没有资金池。',
    otherPool: '发行平台给出的资金池里没有这个代币。',
  },
  ja: {
    notJustHoot: '{token}はJustHootのコインではありません。',
    otherPlatform: 'このコインの発行元はJustHootになっていません。',
    setupFailed: 'このJustHootのコインはプールが作られなかったため、取引できません。',
    otherExchange: 'このコインは、ZELVARが対応していない取引所で取引されています。',
    oddTax: 'このJustHootのコインは税率が0〜5%の範囲にないため、取引しません。',
    noPool: 'このJustHootのコインには、まだプールがありません。',
    otherPool: '発行元が示すプールに、このコインは入っていません。',
  },
  ko: {
    notJustHoot: '{token} 코인은 JustHoot 코인이 아니에요.',
    otherPlatform: '이 코인의 발행처가 JustHoot로 돼 있지 않아요.',
    setupFailed: '이 JustHoot 코인은 풀이 만들어지지 않아서 거래할 수 없어요.',
    otherExchange: '이 코인은 ZELVAR가 모르는 거래소에서 거래돼요.',
    oddTax: '이 JustHoot 코인은 세율이 0~5% 범위를 벗어나서 거래하지 않아요.',
    noPool: '이 JustHoot 코인은 아직 풀이 없어요.',
    otherPool: '발행처가 알려 준 풀에 이 코인이 없어요.',
  },
})
