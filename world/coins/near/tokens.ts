/*
 * Deploys the usual tokens on a ledger and keeps their handles in a map by contract id. `addToken`
 * serves both these and later additions. Further `deploy` calls add methods to the token
 * contracts, which works because the ledger joins methods instead of replacing the contract.
 */
import { Panic } from '#world/coins/journal.ts'
import { deployFungibleToken, type FungibleToken, type TokenFacts } from './fungibleToken.ts'
import type { NearLedger } from './ledger.ts'

export interface NearTokens {
  /** By contract. The indexer lists these, and `fund` pays them by symbol. */
  tokens: ReadonlyMap<string, FungibleToken>
  addToken: (id: string, facts: TokenFacts) => FungibleToken
}

/** The tokens that every wallet asks for. */
export function nearTokens(ledger: NearLedger): NearTokens {
  const tokens = new Map<string, FungibleToken>()
  // Adding an id again replaces the entry and the token's methods, but `near_deposit` and
  // `near_withdraw` would go on using the earlier handle.
  const addToken: NearTokens['addToken'] = (id, facts) => {
    const token = deployFungibleToken(ledger, id, facts)
    tokens.set(id, token)
    return token
  }
  addToken('17208628f84f5d6ad33f0da3bbbeb27ffcb398eac501a31bd6ad2011e36133a1', {
    symbol: 'USDC',
    name: 'USD Coin',
    decimals: 6,
  })
  addToken('usdt.tether-token.near', { symbol: 'USDT', name: 'Tether USD', decimals: 6 })
  addWrapping(
    ledger,
    addToken('wrap.near', {
      symbol: 'wNEAR',
      name: 'Wrapped NEAR fungible token',
      decimals: 24,
      isOlder: true,
    }),
  )
  addToken('meta-pool.near', { symbol: 'stNEAR', name: 'Staked NEAR', decimals: 24 })
  ledger.deploy('meta-pool.near', {
    views: { get_contract_state: () => ({ st_near_price: '1380000000000000000000000' }) },
  })
  return { tokens, addToken }
}

function addWrapping(ledger: NearLedger, wrapped: FungibleToken): void {
  // It backs the wNEAR that the faucet mints.
  ledger.credit(wrapped.id, 10n ** 33n)
  ledger.deploy(wrapped.id, {
    calls: {
      near_deposit: (_, { predecessor, deposit }) => {
        // Needed because `mint` would register the account by itself.
        if (wrapped.balance(predecessor) === undefined)
          throw new Panic(`The account ${predecessor} is not registered`)
        // The deposit is already on the contract's account, so each minted unit has its yocto
        // there.
        wrapped.mint(predecessor, deposit)
      },
      near_withdraw: ({ amount }: { amount: string }, { predecessor, deposit, pay }) => {
        if (deposit !== 1n) throw new Panic('Requires attached deposit of exactly 1 yoctoNEAR')
        wrapped.burn(predecessor, BigInt(amount))
        // The extra 1 returns the attached yocto: withdrawing 500 pays out 501. If the payment
        // panics, the burn is undone with it.
        pay(predecessor, BigInt(amount) + 1n)
      },
    },
  })
}
