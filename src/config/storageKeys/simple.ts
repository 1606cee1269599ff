export const simpleKeys = {
  // Local storage
  /** "1" while the sums on the home screen are covered. */
  hide: 'zelvar-simple-hide',
  /** The last backup file that was saved: a salt and the digest of the wallet that is in it. Once it was "1". */
  backupDownloaded: 'zelvar-simple-backup-downloaded',
  speak: 'zelvar-simple-speak',
}
