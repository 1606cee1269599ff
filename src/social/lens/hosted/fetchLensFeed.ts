import { socialKeys } from '#config/storageKeys/social.ts'
import { createHostedFeed } from '#social/store/createHostedFeed.ts'

import { parseLensFeedFile } from './lensFeedFile.ts'

/** Never throws. */
export const fetchLensFeed = createHostedFeed({
  path: '/social-lens.json',
  key: socialKeys.lensFeed,
  parse: parseLensFeedFile,
  keep: 120,
})
