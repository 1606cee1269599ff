import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/** Amounts come as dollars: "$1,234". */
export const { t: tInsight } = defineDictionary({
  en: {
    'stranded.title': 'No coin for fees on {chain}',
    'stranded.detail': 'You have {amount} on {chain}. Moving it takes a little of the network’s own coin.',
    'stranded.action': 'Get some',
    'idle.title': 'Your dollars could earn',
    'idle.detail': '{amount} is idle. At {apy}% a year, as it is now, that would be about {yearly}.',
    'idle.action': 'See where',
    'concentration.title': '{pct}% of your money is in {symbol}',
    'concentration.detail': '{top} of {total} follows one price.',
    'concentration.action': 'Swap some',
  },
  zh: {
    'stranded.title': '{chain} 上没有付网络费的代币',
    'stranded.detail': '你在 {chain} 上有 {amount}，转出需要少量该网络自己的代币。',
    'stranded.action': '兑换一些',
    'idle.title': '你的美元可以赚取收益',
    'idle.detail': '{amount} 正在闲置。按目前 {apy}% 的年化收益率，一年约 {yearly}。',
    'idle.action': '查看去处',
    'concentration.title': '{pct}% 的资产是 {symbol}',
    'concentration.detail': '{total} 中有 {top} 取决于同一个价格。',
    'concentration.action': '兑换一部分',
  },
  ja: {
    'stranded.title': '{chain}の手数料を払うコインがありません',
    'stranded.detail': '{chain}に{amount}あります。動かすには、このネットワークのコインが少し必要です。',
    'stranded.action': 'コインを用意',
    'idle.title': 'ドルを運用できます',
    'idle.detail': '{amount}が眠っています。いまの年利回り{apy}%なら、1年で約{yearly}です。',
    'idle.action': '運用先を見る',
    'concentration.title': '資産の{pct}%が{symbol}です',
    'concentration.detail': '{total}のうち{top}が、1つの価格で動きます。',
    'concentration.action': '一部をスワップ',
  },
  ko: {
    'stranded.title': '{chain}에 수수료로 낼 코인이 없어요',
    'stranded.detail': '{chain}에 {amount} 있어요. 옮기려면 이 네트워크의 코인이 조금 필요해요.',
    'stranded.action': '코인 마련하기',
    'idle.title': '달러로 수익을 낼 수 있어요',
    'idle.detail': '{amount}가 쉬고 있어요. 지금 연 수익률 {apy}%라면 1년에 약 {yearly}예요.',
    'idle.action': '운용할 곳 보기',
    'concentration.title': '{symbol} 비중이 {pct}%예요',
    'concentration.detail': '{total} 중 {top}가 가격 하나에 달려 있어요.',
    'concentration.action': '일부 스왑하기',
  },
})
