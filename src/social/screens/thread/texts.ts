import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useThreadT } = defineDictionary({
  en: {
    'thread.backFeed': 'Back',
    'thread.hidden': 'This post is hidden.',
    'thread.notLive': 'Posts on Monad aren’t open yet.',
    'thread.empty': 'Nobody has written here yet.',
    'thread.older': 'Older replies',
  },
  zh: {
    'thread.backFeed': '返回',
    'thread.hidden': '这条帖子已隐藏。',
    'thread.notLive': 'Monad 上的帖子尚未开放。',
    'thread.empty': '这里还没有人发言。',
    'thread.older': '更早的回复',
  },
  ja: {
    'thread.backFeed': '戻る',
    'thread.hidden': 'この投稿は非表示です。',
    'thread.notLive': 'Monadへの投稿はまだ始まっていません。',
    'thread.empty': 'まだ誰も書いていません。',
    'thread.older': '以前の返信',
  },
  ko: {
    'thread.backFeed': '뒤로',
    'thread.hidden': '숨긴 게시물이에요.',
    'thread.notLive': 'Monad 게시물은 아직 열리지 않았어요.',
    'thread.empty': '아직 아무도 쓰지 않았어요.',
    'thread.older': '이전 답글',
  },
})
