import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useBootT } = defineDictionary({
  en: {
    'main.framed': 'ZELVAR doesn’t open inside another page. Open it in a tab of its own.',
    'main.unread': 'The wallet can’t be read here now',
    'main.unreadBody': 'Your money is where it was. The recovery phrase opens the wallet on any device.',
  },
  zh: {
    'main.framed': 'ZELVAR 不会在其他网页里打开。在单独的标签页中打开它。',
    'main.unread': '现在读不到钱包',
    'main.unreadBody': '资金没有变动。用助记词可以在任何设备上打开钱包。',
  },
  ja: {
    'main.framed': 'ZELVARはほかのページの中では開きません。新しいタブで開いてください。',
    'main.unread': '今はウォレットを読み込めません',
    'main.unreadBody': '資産はそのままです。リカバリーフレーズがあれば、どの端末でもウォレットを開けます。',
  },
  ko: {
    'main.framed': 'ZELVAR는 다른 페이지 안에서 열리지 않아요. 새 탭에서 열어 주세요.',
    'main.unread': '지금은 지갑을 읽을 수 없어요',
    'main.unreadBody': '돈은 그대로 있어요. 복구 문구가 있으면 어느 기기에서나 지갑을 열 수 있어요.',
  },
})
