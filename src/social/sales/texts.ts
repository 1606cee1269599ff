/*
 * Holds, in four languages, the message for a sale held back because an earlier transaction for
 * that post is still open.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t } = defineDictionary({
  en: {
    earlierOpen: 'Your earlier transaction for this post may still go through. Wait until it is known.',
  },
  zh: {
    earlierOpen: '你之前对这条帖子的交易仍可能完成。先等结果出来。',
  },
  ja: {
    earlierOpen: 'この投稿に関する前の取引が、まだ完了する可能性があります。結果がわかるまで待ってください。',
  },
  ko: {
    earlierOpen: '이 게시물에 대한 이전 거래가 아직 처리될 수 있어요. 결과가 나올 때까지 기다려 주세요.',
  },
})
