import { base58 } from '@scure/base'

import { Panic } from '#world/coins/journal.ts'
import type { Near } from '#world/coins/near/chain.ts'
import { isImplicit } from '#world/coins/near/ledger.ts'

const CONTRACT = 'intents.near'

type Owner = { account_id: string }
type Key = { public_key: string }

/** What accounts hold there, and which keys speak for them. Gives the function that puts a token there for one. */
export function deployIntentsContract(near: Near): (account: string, token: string, amount: bigint) => void {
  const held = near.store<Readonly<Record<string, bigint>>>()
  const change = (account: string, token: string, by: bigint) => {
    const balance = (held.get(account)?.[`nep141:${token}`] ?? 0n) + by
    if (balance < 0n) throw new Panic('insufficient balance')
    held.set(account, { ...held.get(account), [`nep141:${token}`]: balance })
  }
  // Whose signed messages move an account's balance. The key that an implicit account is named after counts by itself.
  const keys = near.store<Readonly<Record<string, boolean>>>()
  const hasKey = (account: string, key: string) =>
    keys.get(account)?.[key] ??
    (isImplicit(account) && key === `ed25519:${base58.encode(Buffer.from(account, 'hex'))}`)
  const setKey = (account: string, key: string, isThere: boolean) => {
    if (hasKey(account, key) === isThere)
      throw new Panic(`public key ${isThere ? 'exists' : "doesn't exist"}`)
    keys.set(account, { ...keys.get(account), [key]: isThere })
  }
  near.deploy(CONTRACT, {
    views: {
      has_public_key: ({ account_id, public_key }: Owner & Key) => hasKey(account_id, public_key),
      mt_tokens_for_owner: ({ account_id }: Owner) =>
        Object.keys(held.get(account_id) ?? {}).map((token_id) => ({ token_id })),
      mt_batch_balance_of: ({ account_id, token_ids }: Owner & { token_ids: string[] }) =>
        token_ids.map((id) => String(held.get(account_id)?.[id] ?? 0n)),
    },
    calls: {
      add_public_key: ({ public_key }: Key, { predecessor }) => setKey(predecessor, public_key, true),
      remove_public_key: ({ public_key }: Key, { predecessor }) => setKey(predecessor, public_key, false),
      ft_withdraw: (
        args: { token: string; receiver_id: string; amount: string },
        { predecessor, deposit, call },
      ) => {
        const { token, ...transfer } = args
        change(predecessor, token, -BigInt(args.amount))
        if (call(token, 'ft_transfer', transfer, deposit).failed === undefined) return args.amount
        change(predecessor, token, BigInt(args.amount))
        return '0'
      },
    },
  })
  return (account, token, amount) => {
    near.tokens.get(token)?.mint(CONTRACT, amount)
    change(account, token, amount)
  }
}
