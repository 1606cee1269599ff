import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useUnsearchedT } = defineDictionary({
  en: {
    one: 'Some coins on {network} may be missing: its explorer doesn’t answer.',
    other: 'Some coins on {count} networks may be missing: their explorers don’t answer.',
  },
  zh: {
    one: '{network} 上的部分代币可能没有显示：区块浏览器没有响应。',
    other: '{count} 个网络上的部分代币可能没有显示：区块浏览器没有响应。',
  },
  ja: {
    one: '{network}のコインの一部が表示されていない可能性があります。ブロックエクスプローラーから応答がありません。',
    other:
      '{count}個のネットワークのコインの一部が表示されていない可能性があります。ブロックエクスプローラーから応答がありません。',
  },
  ko: {
    one: '{network}의 일부 코인이 빠져 있을 수 있어요. 블록 탐색기에서 응답이 없어요.',
    other: '네트워크 {count}개의 일부 코인이 빠져 있을 수 있어요. 블록 탐색기에서 응답이 없어요.',
  },
})
