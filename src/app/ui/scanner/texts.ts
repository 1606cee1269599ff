import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useScannerT } = defineDictionary({
  en: {
    'qr.title': 'Scan the site’s code',
    'qr.denied': 'This page can’t use the camera. {fallback}',
    'qr.fallback': 'Copy the link and paste it instead.',
  },
  zh: {
    'qr.title': '扫描网站的二维码',
    'qr.denied': '这个页面不能使用摄像头。{fallback}',
    'qr.fallback': '可以复制链接再粘贴。',
  },
  ja: {
    'qr.title': 'サイトのコードを読み取る',
    'qr.denied': 'このページではカメラを使えません。{fallback}',
    'qr.fallback': '代わりにリンクをコピーして貼り付けられます。',
  },
  ko: {
    'qr.title': '사이트의 코드 스캔',
    'qr.denied': '이 페이지에서는 카메라를 쓸 수 없어요. {fallback}',
    'qr.fallback': '대신 링크를 복사해서 붙여 넣을 수 있어요.',
  },
})
