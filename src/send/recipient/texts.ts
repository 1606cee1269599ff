import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useRecipientT } = defineDictionary({
  en: {
    'recipient.self': 'This is your own address.',
    'recipient.savedAs': 'Saved as {name}',
    'recipient.lookalike':
      'This looks like an address you know, but it isn’t. Someone may hope that you mix them up: compare every letter.',
  },
  zh: {
    'recipient.self': '这是你自己的地址。',
    'recipient.savedAs': '已保存为 {name}',
    'recipient.lookalike': '它很像你认识的一个地址，但不是同一个。可能有人想让你认错，逐个字符核对。',
  },
  ja: {
    'recipient.self': '自分のアドレスです。',
    'recipient.savedAs': '{name}として保存済み',
    'recipient.lookalike':
      '知っているアドレスによく似た別のアドレスです。取り違えを狙った詐欺かもしれません。1文字ずつ見比べてください。',
  },
  ko: {
    'recipient.self': '내 주소예요.',
    'recipient.savedAs': '저장된 이름: {name}',
    'recipient.lookalike':
      '아는 주소와 비슷하지만 다른 주소예요. 헷갈리게 하려는 사기일 수 있어요. 한 글자씩 비교해 주세요.',
  },
})
