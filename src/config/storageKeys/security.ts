export const securityKeys = {
  // Key-value store
  passkeyBackups: 'zelvar-passkey-backups',
  passkeyAccount: 'zelvar-passkey-account',
  passkeyAuthority: 'zelvar-passkey-authority',
  passkeyUnified: 'zelvar-passkey-unified:',
  passkeyVault: 'zelvar-passkey-vault',
}
