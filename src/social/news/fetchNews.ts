import { socialKeys } from '#config/storageKeys/social.ts'
import { createHostedFeed } from '#social/store/createHostedFeed.ts'

import { parseNewsFile } from './newsFile.ts'

/** The headlines of the last three days. Never throws. */
export const fetchNews = createHostedFeed({
  path: '/social-news.json',
  key: socialKeys.news,
  parse: parseNewsFile,
})
