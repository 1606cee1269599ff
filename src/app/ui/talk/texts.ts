import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useTalkPartsT } = defineDictionary({
  en: {
    earlier: 'Earlier messages',
    unread: '{count} unread',
    pictureOf: 'Picture {at} of {count}',
    previous: 'Previous picture',
    next: 'Next picture',
  },
  zh: {
    earlier: '更早的消息',
    unread: '{count} 条未读',
    pictureOf: '第 {at} 张，共 {count} 张',
    previous: '上一张',
    next: '下一张',
  },
  ja: {
    earlier: '以前のメッセージ',
    unread: '未読{count}件',
    pictureOf: '画像{at}/{count}',
    previous: '前の画像',
    next: '次の画像',
  },
  ko: {
    earlier: '이전 메시지',
    unread: '읽지 않음 {count}개',
    pictureOf: '사진 {at}/{count}',
    previous: '이전 사진',
    next: '다음 사진',
  },
})
