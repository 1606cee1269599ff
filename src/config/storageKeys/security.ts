export const securityKeys = {
  // Key-value store
  passkeyBackups: 'zelvar-passkey-backups',
  knownPasskeyBackups: 'zelvar-passkey-backups-known',
  /** While the copy is made that a new passkey was announced with. */
  announcedCopy: 'zelvar-passkey-copy',
  passkeyAccount: 'zelvar-passkey-account',
  passkeyAuthority: 'zelvar-passkey-authority',
  passkeyBatches: 'zelvar-passkey-batches:',
  passkeyUnified: 'zelvar-passkey-unified:',
  passkeyVault: 'zelvar-passkey-vault',
}
