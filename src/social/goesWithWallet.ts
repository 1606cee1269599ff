/*
 * Asks `hasUnfinished` whether a post is still waiting to be published, and answers with a single
 * note of tone `wait` if so, or with an empty list if there is nothing to say.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'

import { hasUnfinished } from './inscription/unfinishedPosts.ts'

const { t } = defineDictionary({
  en: {
    post: 'A post with files isn’t published yet. What you paid for its upload is lost with the wallet.',
  },
  zh: { post: '有一条带文件的帖子还没有发布完。移除钱包后，已付的上传费用就白费了。' },
  ja: {
    post: 'ファイル付きの投稿が、まだ公開されていません。アップロードに払った分はウォレットと一緒に失われます。',
  },
  ko: { post: '파일이 있는 게시물이 아직 올라가지 않았어요. 업로드에 낸 돈은 지갑과 함께 잃게 돼요.' },
})

export const goesWithWallet = async (): Promise<LeavingNote[]> =>
  (await hasUnfinished()) ? [{ tone: 'wait', text: t('post') }] : []
