/** The first data byte of an instruction of either token program. */
export const TOKEN = {
  transfer: 3,
  approve: 4,
  revoke: 5,
  setAuthority: 6,
  burn: 8,
  closeAccount: 9,
  transferChecked: 12,
  approveChecked: 13,
  burnChecked: 15,
  syncNative: 17,
  transferFee: 26,
  confidentialTransfer: 27,
  confidentialTransferFee: 37,
} as const

/** The u32 at the start of a System instruction's data. */
export const SYSTEM = {
  createAccount: 0,
  assign: 1,
  transfer: 2,
  createAccountWithSeed: 3,
  advanceNonce: 4,
  withdrawNonce: 5,
  authorizeNonce: 7,
  allocate: 8,
  allocateWithSeed: 9,
  assignWithSeed: 10,
  transferWithSeed: 11,
  upgradeNonce: 12,
} as const
