import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useRequestT } = defineDictionary({
  en: {
    'request.title': 'Request money',
    'request.intro': 'You get a link that anybody can pay, from any wallet.',
    'request.amount': 'Amount in dollars',
    'request.optional': 'You can also fill this in next.',
    'request.notePlaceholder': 'What’s it for?',
    'request.make': 'Make the link',
    'request.private': 'Receive privately instead',
  },
  zh: {
    'request.title': '发起收款',
    'request.intro': '你会得到一个链接，任何人都能用任意钱包付款。',
    'request.amount': '美元金额',
    'request.optional': '也可以下一步再填。',
    'request.notePlaceholder': '用途是什么？',
    'request.make': '创建链接',
    'request.private': '改用私密收款',
  },
  ja: {
    'request.title': '請求する',
    'request.intro': 'どのウォレットからでも支払えるリンクを作ります。',
    'request.amount': '金額（ドル）',
    'request.optional': '次の画面でも入力できます。',
    'request.notePlaceholder': '何の支払いですか？',
    'request.make': 'リンクを作る',
    'request.private': '非公開で受け取る',
  },
  ko: {
    'request.title': '요청하기',
    'request.intro': '어떤 지갑으로든 보낼 수 있는 링크를 만들어요.',
    'request.amount': '금액(달러)',
    'request.optional': '다음 화면에서 입력해도 돼요.',
    'request.notePlaceholder': '어디에 쓰는 돈인가요?',
    'request.make': '링크 만들기',
    'request.private': '비공개로 받기',
  },
})
