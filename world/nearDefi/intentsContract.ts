import { Panic } from '#world/coins/journal.ts'
import type { Near } from '#world/coins/near/chain.ts'

const CONTRACT = 'intents.near'

type Owner = { account_id: string }

/** What accounts hold inside the intents contract. Gives the function that puts a token there for one. */
export function deployIntentsContract(near: Near): (account: string, token: string, amount: bigint) => void {
  const held = near.store<Readonly<Record<string, bigint>>>()
  const change = (account: string, token: string, by: bigint) => {
    const balance = (held.get(account)?.[`nep141:${token}`] ?? 0n) + by
    if (balance < 0n) throw new Panic('insufficient balance')
    held.set(account, { ...held.get(account), [`nep141:${token}`]: balance })
  }
  near.deploy(CONTRACT, {
    views: {
      mt_tokens_for_owner: ({ account_id }: Owner) =>
        Object.keys(held.get(account_id) ?? {}).map((token_id) => ({ token_id })),
      mt_batch_balance_of: ({ account_id, token_ids }: Owner & { token_ids: string[] }) =>
        token_ids.map((id) => String(held.get(account_id)?.[id] ?? 0n)),
    },
    calls: {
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
