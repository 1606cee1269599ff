export const simpleKeys = {
  // Local storage
  /** "1" while the sums on the home screen are covered. */
  hide: 'zelvar-simple-hide',
  /** "1" once a backup file was saved from the simple shell. */
  backupDownloaded: 'zelvar-simple-backup-downloaded',
  /** "1" while the agent's answers are read aloud. */
  speak: 'zelvar-simple-speak',
}
