/** The only contracts whose code an account ever takes on. While an address is empty, no account does. */
export const smartAccounts = {
  /** Checks the user operations that the gas sponsor pays for. */
  gaslessDelegator: '0x63c0c19a282a1B52b07dD5a65b58948A07DAE32B',
  /** The wallet's own account contract with passkeys and session keys. */
  passkeyAccountV1: '0x649236259617869AfDe78Ef331Fd3C9c2bEd3283',
  /** Accounts still on the first version are moved here. */
  passkeyAccountV2: '0x5307A8E1f7edcBD2740c1DD86B8dD4A0BD06c51a',
}
