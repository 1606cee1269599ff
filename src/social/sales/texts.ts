import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t } = defineDictionary({
  en: {
    earlierOpen: 'Your earlier transaction for this post may still go through. Wait until it is known.',
    earlierLanded:
      'Your earlier transaction for this post went through after all. Look at what you have now.',
  },
  zh: {
    earlierOpen: '你之前对这条帖子的交易仍可能完成。先等结果出来。',
    earlierLanded: '你之前对这条帖子的交易最终完成了。先看看现在持有多少。',
  },
  ja: {
    earlierOpen: 'この投稿に関する前の取引が、まだ完了する可能性があります。結果がわかるまで待ってください。',
    earlierLanded: 'この投稿に関する前の取引は完了していました。今の保有数を確認してください。',
  },
  ko: {
    earlierOpen: '이 게시물에 대한 이전 거래가 아직 처리될 수 있어요. 결과가 나올 때까지 기다려 주세요.',
    earlierLanded: '이 게시물에 대한 이전 거래가 처리됐어요. 지금 가진 것을 확인해 주세요.',
  },
})
