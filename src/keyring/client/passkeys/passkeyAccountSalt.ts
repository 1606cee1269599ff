import { sha256 } from '@noble/hashes/sha2.js'

import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** Wallets come out of this label: another one gives other wallets. */
export const PASSKEY_ACCOUNT_SALT = sha256(utf8ToBytes('zelvar-passkey-account-v1'))
