import { activeChain } from '#chains/activeChain.ts'
import { agreed } from '#chains/agreed.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import { marginfi, MARGINFI_BANKS } from '#config/deployment/solanaYield.ts'
import { WSOL_MINT } from '#core/chains/solana/programIds.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { withTokenAccount } from './core/instructions.ts'
import {
  decodeMarginfiAccount,
  decodeMarginfiBank,
  initMarginfiAccountIx,
  MARGINFI_ACCOUNT_SIZE,
  type MarginfiAccount,
  marginfiAccountAddress,
  marginfiDepositIx,
  marginfiSupplyApy,
  marginfiTotalDeposits,
  marginfiWithdrawIx,
  sharesToAmount,
} from './core/marginfiProgram.ts'
import { accountExists, CONFIRMED, readAccounts, readTokenAccount, readWalletRaw } from './reads.ts'
import { assertAmount, depositOf, withdrawalOf, type YieldTransaction } from './simulateThenSend.ts'
import { yieldErrorT as t } from './texts.ts'

type Listed = (typeof MARGINFI_BANKS)[number]
export type MarginfiView = Awaited<ReturnType<typeof loadMarginfiView>>

export const ACCOUNT_RENT = 17_000_000n
const SEARCH_MS = 3000

/** Accounts from marginfi's own app have random addresses; `null` when the node has none. */
async function searchAccounts(authority: string, nodes: readonly string[]): Promise<string[] | null> {
  const filters = [
    { dataSize: MARGINFI_ACCOUNT_SIZE },
    { memcmp: { offset: 8, bytes: marginfi.group } },
    { memcmp: { offset: 40, bytes: authority } },
  ]
  const params = [
    marginfi.program,
    { ...CONFIRMED, encoding: 'base64', dataSlice: { offset: 0, length: 0 }, filters },
  ]
  const found = await solanaRpc(nodes, 'getProgramAccounts', params)
  if (!Array.isArray(found)) throw new TypeError('Solana RPC gave no accounts')
  return found.length === 0 ? null : found.map((one) => asText(asRecord(one)['pubkey'])).toSorted()
}

/** All that the wallet has there, ours first. When the search fails and ours isn't there, nobody knows. */
async function findMarginfiAccounts(
  authority: string,
  search = searchAccounts(authority, activeChain('solana').rpcs),
): Promise<MarginfiAccount[] | 'unknown'> {
  const own = marginfiAccountAddress(authority)
  const searched = search.catch(() => undefined)
  // Many nodes refuse the search or take long over it; whoever has our account doesn't wait for that.
  const listed = await ((await accountExists(own)) ? withTimeout(searched, SEARCH_MS) : searched)
  const addresses = [...new Set([own, ...(listed ?? [])])]
  const accounts = (await readAccounts(addresses)).flatMap((data, at) =>
    data?.length ? decodeMarginfiAccount(addresses[at] ?? '', data) : [],
  )
  return accounts.length === 0 && listed !== null ? 'unknown' : accounts
}

/** Before a first one is opened: whoever missed the money of an earlier account would look for it in the new one. */
const searchAgain = (authority: string) =>
  agreed(activeChain('solana'), ({ rpcs }) => searchAccounts(authority, rpcs), {
    same: (one, other) => one.join() === other.join(),
    alone: true,
  })

export async function loadMarginfiView(wallet: string) {
  const [bankData, found, held] = await Promise.all([
    readAccounts(MARGINFI_BANKS.map(({ bank }) => bank)),
    findMarginfiAccounts(wallet),
    Promise.all(MARGINFI_BANKS.map(({ mint }) => readWalletRaw(wallet, mint))),
  ])
  const banks = MARGINFI_BANKS.flatMap((meta, at) => {
    const bank = bankData[at] && decodeMarginfiBank(meta.bank, bankData[at])
    return bank
      ? {
          meta,
          bank,
          apy: marginfiSupplyApy(bank),
          totalDeposits: marginfiTotalDeposits(bank),
          walletRaw: held[at] ?? 0n,
        }
      : []
  })
  const accounts = found === 'unknown' ? [] : found
  const balances = accounts.flatMap((account) => account.balances)
  const positions = banks.flatMap(({ meta, bank }) => {
    const own = balances.filter(({ bankPk }) => bankPk === meta.bank)
    if (own.length === 0) return []
    const sum = (amounts: readonly bigint[]) => amounts.reduce((total, one) => total + one, 0n)
    return {
      meta,
      amount: sum(own.map(({ assetShares }) => sharesToAmount(assetShares, bank.assetShareValue))),
      liability: sum(
        own.map(({ liabilityShares }) => sharesToAmount(liabilityShares, bank.liabilityShareValue)),
      ),
    }
  })
  return {
    banks,
    accounts,
    isAccountUnknown: found === 'unknown',
    positions,
    unknownBalances: balances.filter(({ bankPk }) => !banks.some(({ meta }) => meta.bank === bankPk)).length,
    hasLiabilities: balances.some(({ liabilityShares }) => liabilityShares > 0n),
  }
}

async function readParties(wallet: string, meta: Listed) {
  const [[data], accounts, tokens] = await Promise.all([
    readAccounts([meta.bank]),
    findMarginfiAccounts(wallet),
    readTokenAccount(wallet, meta.mint),
  ])
  if (!data) throw new UserError(t('marginfi.noBank'))
  return { bank: decodeMarginfiBank(meta.bank, data), accounts: known(accounts), tokens }
}

function known(accounts: MarginfiAccount[] | 'unknown'): MarginfiAccount[] {
  if (accounts === 'unknown') throw new UserError(t('marginfi.searchFailed'))
  return accounts
}

const sharesIn = ({ balances }: MarginfiAccount, { bank }: Listed): bigint =>
  balances.find(({ bankPk }) => bankPk === bank)?.assetShares ?? 0n

export async function marginfiDeposit(
  wallet: string,
  meta: Listed,
  amount: bigint,
): Promise<YieldTransaction> {
  assertAmount(amount)
  const { bank, accounts, tokens } = await readParties(wallet, meta)
  if (bank.operationalState !== 1) throw new UserError(t('marginfi.paused'))
  const all = accounts.length > 0 ? accounts : known(await findMarginfiAccounts(wallet, searchAgain(wallet)))
  const account = all.find((one) => sharesIn(one, meta) > 0n) ?? all[0]
  const deposit = marginfiDepositIx(bank, account?.address ?? marginfiAccountAddress(wallet), tokens, amount)
  return {
    instructions: [
      ...(account ? [] : [initMarginfiAccountIx(wallet)]),
      ...withTokenAccount(tokens, amount, [deposit]),
    ],
    lamports: (meta.mint === WSOL_MINT ? amount : 0n) + (account ? 0n : ACCOUNT_RENT),
    computeUnits: 200_000,
    paid: depositOf(meta.bank, meta, amount),
  }
}

/** Out of one account after the other. */
export async function marginfiWithdraw(
  wallet: string,
  meta: Listed,
  amount: bigint,
  everything: boolean,
): Promise<YieldTransaction> {
  const { bank, accounts, tokens } = await readParties(wallet, meta)
  if (accounts.length === 0) throw new UserError(t('marginfi.noAccount'))
  const holders = accounts.filter((account) => sharesIn(account, meta) > 0n)
  if (holders.length === 0) throw new UserError(t('overDeposit'))
  let rest = amount
  const parts = holders.flatMap((account, at) => {
    const held = sharesToAmount(sharesIn(account, meta), bank.assetShareValue)
    // The last one is asked for whatever is left, so that too much is refused.
    const part = at === holders.length - 1 || rest < held ? rest : held
    rest -= part
    return everything || part > 0n ? [{ account, part }] : []
  })
  const withdrawals = (hasBank: (bankPk: string) => boolean) =>
    withTokenAccount(
      tokens,
      0n,
      parts.map(({ account: { address, balances }, part }) => {
        const checked = { address, balances: balances.filter(({ bankPk }) => hasBank(bankPk)) }
        return marginfiWithdrawIx(bank, checked, tokens, part, everything)
      }),
    )
  return {
    instructions: withdrawals(() => true),
    // An emptied balance is closed before the health check, which then stumbles over its bank if another one follows.
    ...(everything && { otherwise: withdrawals((bankPk) => bankPk !== meta.bank) }),
    lamports: 0n,
    computeUnits: 300_000 * parts.length,
    paid: withdrawalOf(meta.bank, meta),
  }
}
