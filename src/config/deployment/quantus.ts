/** How Quantus numbers things. None of it was ever tried against that network. */
export const quantus = {
  /**
   * A number that no network has, so other Quantus wallets refuse our addresses: nobody can send coins to an account
   * before somebody has shown that it can spend them. The network's own number belongs here after that.
   */
  ss58Prefix: 16_383,
  balancesPallet: 2,
  transferAllowDeath: 0,
  transferKeepAlive: 3,
}
