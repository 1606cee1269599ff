import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: limitsT } = defineDictionary({
  en: {
    unpriced: 'Autopilot only runs a trade it can price in dollars — this one needs you to look at it.',
    overAutopilot: 'That trade is about {usd}, over the {cap} autopilot limit. Review it on the panel.',
    overOwn:
      'That proposal is about {usd}, over the {cap} limit you set for the agent. Raise the limit on the Agent tab, or do it yourself from the wallet.',
  },
  zh: {
    unpriced: '自动执行只处理能以美元计价的交易，这一笔需要你亲自核对。',
    overAutopilot: '这笔交易约 {usd}，超过了自动执行的 {cap} 限额。在页面上核对。',
    overOwn:
      '这项提议约 {usd}，超过了你为 AI 助手设定的 {cap} 限额。在 AI 助手页提高限额，或自己在钱包里操作。',
  },
  ja: {
    unpriced: '自動実行できるのは、ドルで金額がわかる取引だけです。この取引は自分で確認してください。',
    overAutopilot: 'この取引は約{usd}で、自動実行の上限{cap}を超えています。画面で確認してください。',
    overOwn:
      'この提案は約{usd}で、AIエージェントの上限{cap}を超えています。「AI」のタブで上限を上げるか、ウォレットから自分で行ってください。',
  },
  ko: {
    unpriced: '자동 실행은 달러로 금액을 알 수 있는 거래만 해요. 이 거래는 직접 확인해 주세요.',
    overAutopilot: '이 거래는 약 {usd}로, 자동 실행 한도 {cap}를 넘어요. 화면에서 확인해 주세요.',
    overOwn:
      '이 제안은 약 {usd}로, AI 에이전트 한도 {cap}를 넘어요. 에이전트 탭에서 한도를 올리거나 지갑에서 직접 해 주세요.',
  },
})
