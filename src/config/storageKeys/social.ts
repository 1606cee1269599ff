export const socialKeys = {
  // Local storage
  prefs: 'zelvar-social',
  blocklist: 'zelvar-social-blocklist',
  moderation: 'zelvar-social-moderation',
  standing: 'zelvar-social-standing',
  resume: 'zelvar-social-resume',
}
