import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useAddressBlockT } = defineDictionary({
  en: {
    'block.copiedToast': 'Address copied',
    'block.copied': 'Copied',
    'block.copy': 'Copy address',
    'block.unseen': 'Coins that arrive here are yours, but ZELVAR can’t show or send them yet.',
  },
  zh: {
    'block.copiedToast': '地址已复制',
    'block.copied': '已复制',
    'block.copy': '复制地址',
    'block.unseen': '转到这里的代币属于你，但 ZELVAR 暂时无法显示或转出。',
  },
  ja: {
    'block.copiedToast': 'アドレスをコピーしました',
    'block.copied': 'コピーしました',
    'block.copy': 'アドレスをコピー',
    'block.unseen': 'ここに届いたコインは失われませんが、ZELVARではまだ表示も送金もできません。',
  },
  ko: {
    'block.copiedToast': '주소를 복사했어요',
    'block.copied': '복사했어요',
    'block.copy': '주소 복사',
    'block.unseen': '여기로 들어온 코인은 없어지지 않지만, ZELVAR에서 아직 보거나 보낼 수 없어요.',
  },
})
