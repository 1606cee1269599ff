import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: secretT, useT: useSecretT } = defineDictionary({
  en: {
    'secret.hidden': 'Hidden secret',
    'secret.gridLabel': 'Recovery phrase, hidden from screen readers and other apps',
    'secret.word': 'Word {n}, hidden',
    'secret.hide': 'Hide',
    'secret.show': 'Show',
    'secret.entered': 'What you entered, hidden from screen readers and other apps',
    'secret.stays':
      'That looks like a recovery phrase or a private key, so it stays in this field. Whoever reads it can take all the money.',
  },
  zh: {
    'secret.hidden': '已隐藏的机密内容',
    'secret.gridLabel': '助记词，对读屏软件和其他应用隐藏',
    'secret.word': '第 {n} 个单词，已隐藏',
    'secret.hide': '隐藏',
    'secret.show': '显示',
    'secret.entered': '你输入的内容，对读屏软件和其他应用隐藏',
    'secret.stays': '这看起来像助记词或私钥，所以只留在这个输入框里。谁看到它，谁就能转走全部资金。',
  },
  ja: {
    'secret.hidden': '非表示の秘密情報',
    'secret.gridLabel': 'リカバリーフレーズ。読み上げ機能やほかのアプリからは見えません',
    'secret.word': '{n}番目の単語（非表示）',
    'secret.hide': '隠す',
    'secret.show': '表示',
    'secret.entered': '入力した内容。読み上げ機能やほかのアプリからは見えません',
    'secret.stays':
      'リカバリーフレーズか秘密鍵のようなので、この入力欄の外には出しません。読んだ人は資産をすべて持ち出せます。',
  },
  ko: {
    'secret.hidden': '숨겨진 비밀 정보',
    'secret.gridLabel': '복구 문구. 화면 낭독기와 다른 앱에서는 볼 수 없어요',
    'secret.word': '{n}번째 단어, 숨김',
    'secret.hide': '숨기기',
    'secret.show': '보기',
    'secret.entered': '입력한 내용. 화면 낭독기와 다른 앱에서는 볼 수 없어요',
    'secret.stays':
      '복구 문구나 개인 키로 보여서 이 입력란에만 남아 있어요. 이걸 읽은 사람은 돈을 모두 가져갈 수 있어요.',
  },
})
