/** Which tools a screen's settlement may close. */
export const RECEIPT_GROUPS = {
  swap: ['swap', 'buy_by_address', 'sell', 'stake', 'earn', 'near_swap'],
  intents: ['intents_swap'],
  send: ['send'],
  perps: ['hello_perps'],
  kuru: ['kuru_limit'],
  privacy: ['privacy_convert'],
  pay: ['pay', 'pay_link'],
  vault: ['vault_fund', 'vault_arm', 'vault_sweep', 'vault_revoke'],
  orders: ['protect_position', 'set_rule'],
  mail: ['mail_publish', 'mail_claim'],
} satisfies Record<string, string[]>

/**
 * `satisfies` keeps the literal keys, so this is a union of the group names that grows with the
 * table; annotated as a `Record` it would be plain `string`.
 */
export type ReceiptGroup = keyof typeof RECEIPT_GROUPS
