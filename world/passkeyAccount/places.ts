import type { Address } from 'viem'

export const PASSKEY_ACCOUNTS: Readonly<Record<1 | 2, Address>> = {
  1: '0x649236259617869AfDe78Ef331Fd3C9c2bEd3283',
  2: '0x5307A8E1f7edcBD2740c1DD86B8dD4A0BD06c51a',
}
