/*
 * Holds the labels around hidden secrets in four languages, handed out by `useSecretT`. Several of
 * them are what a screen reader says in place of the secret, so they name its kind and never its
 * content.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * `{n}` is a slot, not an ending added to a text, because its place differs: English has it after
 * the noun, Japanese and Korean begin with it.
 */
export const { useT: useSecretT } = defineDictionary({
  en: {
    'secret.hidden': 'Hidden secret',
    'secret.gridLabel': 'Recovery phrase, hidden from screen readers and other apps',
    'secret.word': 'Word {n}, hidden',
    'secret.hide': 'Hide',
    'secret.show': 'Show',
    'secret.entered': 'What you entered, hidden from screen readers and other apps',
  },
  zh: {
    'secret.hidden': '已隐藏的机密内容',
    'secret.gridLabel': '助记词，对读屏软件和其他应用隐藏',
    'secret.word': '第 {n} 个单词，已隐藏',
    'secret.hide': '隐藏',
    'secret.show': '显示',
    'secret.entered': '你输入的内容，对读屏软件和其他应用隐藏',
  },
  ja: {
    'secret.hidden': '非表示の秘密情報',
    'secret.gridLabel': 'リカバリーフレーズ。読み上げ機能やほかのアプリからは見えません',
    'secret.word': '{n}番目の単語（非表示）',
    'secret.hide': '隠す',
    'secret.show': '表示',
    'secret.entered': '入力した内容。読み上げ機能やほかのアプリからは見えません',
  },
  ko: {
    'secret.hidden': '숨겨진 비밀 정보',
    'secret.gridLabel': '복구 문구. 화면 낭독기와 다른 앱에서는 볼 수 없어요',
    'secret.word': '{n}번째 단어, 숨김',
    'secret.hide': '숨기기',
    'secret.show': '보기',
    'secret.entered': '입력한 내용. 화면 낭독기와 다른 앱에서는 볼 수 없어요',
  },
})
