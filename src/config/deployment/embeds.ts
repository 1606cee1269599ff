/** The only other hosts whose scripts or pages may run inside ours. The content policy is made from them. */
export const embeds = {
  card: ['https://js.stripe.com', 'https://crypto-js.stripe.com'],
  /** Says whether a site that wants to connect is who it claims to be. */
  siteCheck: ['https://verify.walletconnect.com', 'https://verify.walletconnect.org'],
  /** The hosted deposit page. None is chosen yet, and its row says so. */
  deposit: [] as readonly string[],
}
