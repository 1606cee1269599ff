export const appKeys = {
  // Key-value store
  vault: 'vault',
  settings: 'zelvar-settings',
  /** Opens the service keys inside the settings; it can't leave this browser. */
  settingsKey: 'zelvar-settings-key',
  locale: 'zelvar-locale',
  failedUnlocks: 'zelvar-failed-unlocks',
  queryCache: 'zelvar-qcache:',
  queryCacheIndex: 'zelvar-qcache-index',
  queryCacheSalt: 'zelvar-qcache-salt',
  skinImage: 'zelvar-skin-image',
  /** Followed by the account's id, a colon and the name of the store. */
  accountStore: 'zelvar-mail:',
  /** The device key of the password manager, sealed to one of the wallets. */
  kovraDeviceKey: 'kovra-device-key',
  kovraWalletLink: 'kovra-wallet-link',
  /** Followed by the name of one of its records. */
  kovraRecord: 'kovra:',
  kovraProfile: 'kovra:kovra.profile.v1',
  // Local storage
  sessionPersist: 'zelvar-session-persist',
  termsAccepted: 'zelvar-terms-accepted',
  phraseOrigin: 'zelvar-phrase-origin',
  passkeyOfferDismissed: 'zelvar-ruvel-chip-dismissed',
  addressBook: 'zelvar-address-book',
  zcashNativeAccounts: 'zelvar-zcash-native-accounts',
  // Key-value store and local storage
  erased: 'zelvar-erased',
  // Session storage
  unlockSession: 'zelvar-unlock-session',
  focusMore: 'zelvar-focus-more',
}
