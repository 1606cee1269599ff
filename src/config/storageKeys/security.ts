export const securityKeys = {
  // Key-value store
  passkeyBackups: 'zelvar-passkey-backups',
  knownPasskeyBackups: 'zelvar-passkey-backups-known',
  passkeyAccount: 'zelvar-passkey-account',
  passkeyAuthority: 'zelvar-passkey-authority',
  passkeyBatches: 'zelvar-passkey-batches:',
  passkeyUnified: 'zelvar-passkey-unified:',
  passkeyVault: 'zelvar-passkey-vault',
}
