export const socialKeys = {
  // Local storage
  prefs: 'zelvar-social',
  blocklist: 'zelvar-social-blocklist',
  moderation: 'zelvar-social-moderation',
  standing: 'zelvar-social-standing',
  resume: 'zelvar-social-resume',
  /** A database: posts whose upload hasn't ended, sealed. */
  unfinished: 'zelvar-social-unfinished',
  /** Texts that aren't posted yet, sealed, in the tab's own storage. */
  drafts: 'zelvar-social-drafts',
  lensLinks: 'zelvar-lens-links',
  /** Personas that were linked once, and may have money there. */
  lensFormer: 'zelvar-lens-former',
  lensFeed: 'zelvar-social-lens',
  news: 'zelvar-social-news',
  /** The linked outside accounts, sealed. Their key has a database of the same name. */
  sources: 'zelvar-sources',
  sourcesMeta: 'zelvar-sources-meta',
  sourcesPosts: 'zelvar-sources-posts',
  sourcesRecipe: 'zelvar-sources-recipe',
  /** Which networks have a text that isn't everywhere yet. */
  sourcesSent: 'zelvar-sources-sent',
  /** That text, sealed, in the tab's own storage. */
  sourcesDraft: 'zelvar-sources-draft',
}
