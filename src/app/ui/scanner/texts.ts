/*
 * Holds the scanner's sentences in four languages and hands them to components through one hook,
 * `useScannerT`. Each language repeats the same four keys, so a new sentence needs an entry in
 * every block.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * `{fallback}` is a slot and keeps its spelling in each language. It stands after the full stop,
 * so what fills it has to be a sentence of its own.
 */
export const { useT: useScannerT } = defineDictionary({
  en: {
    'qr.title': 'Scan the site’s code',
    'qr.denied': 'This page can’t use the camera. {fallback}',
    'qr.fallback': 'Copy the link and paste it instead.',
    'qr.secret':
      'That code is a recovery phrase or a private key. Whoever reads it can take all the money, so it isn’t taken here.',
  },
  zh: {
    'qr.title': '扫描网站的二维码',
    'qr.denied': '这个页面不能使用摄像头。{fallback}',
    'qr.fallback': '可以复制链接再粘贴。',
    'qr.secret': '这个二维码是助记词或私钥。谁看到它，谁就能转走全部资金，所以这里不会读取。',
  },
  ja: {
    'qr.title': 'サイトのコードを読み取る',
    'qr.denied': 'このページではカメラを使えません。{fallback}',
    'qr.fallback': '代わりにリンクをコピーして貼り付けられます。',
    'qr.secret':
      'このコードはリカバリーフレーズか秘密鍵です。読んだ人は資産をすべて持ち出せるため、ここでは読み取りません。',
  },
  ko: {
    'qr.title': '사이트의 코드 스캔',
    'qr.denied': '이 페이지에서는 카메라를 쓸 수 없어요. {fallback}',
    'qr.fallback': '대신 링크를 복사해서 붙여 넣을 수 있어요.',
    'qr.secret':
      '이 코드는 복구 문구나 개인 키예요. 이걸 읽은 사람은 돈을 모두 가져갈 수 있어서 여기서는 받지 않아요.',
  },
})
