import { marginfi, MARGINFI_BANKS } from '#config/deployment/solanaYield.ts'
import { WSOL_MINT } from '#core/chains/solana/programIds.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { UserError } from '#lib/UserError.ts'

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
import { askSolana, CONFIRMED, readAccounts, readTokenAccount, readWalletRaw } from './reads.ts'
import { assertAmount, depositOf, type YieldTransaction } from './simulateThenSend.ts'
import { yieldErrorT as t } from './texts.ts'

type Listed = (typeof MARGINFI_BANKS)[number]
export type MarginfiView = Awaited<ReturnType<typeof loadMarginfiView>>

export const ACCOUNT_RENT = 17_000_000n

async function readAccount(address: string): Promise<MarginfiAccount | undefined> {
  const [data] = await readAccounts([address])
  return data?.length ? decodeMarginfiAccount(address, data) : undefined
}

/** An account from marginfi's own app has a random address. When the search for one fails, nobody knows. */
async function findMarginfiAccount(authority: string): Promise<MarginfiAccount | 'unknown' | undefined> {
  const derived = await readAccount(marginfiAccountAddress(authority))
  if (derived) return derived
  const filters = [
    { dataSize: MARGINFI_ACCOUNT_SIZE },
    { memcmp: { offset: 8, bytes: marginfi.group } },
    { memcmp: { offset: 40, bytes: authority } },
  ]
  try {
    const found = await askSolana('getProgramAccounts', marginfi.program, {
      ...CONFIRMED,
      encoding: 'base64',
      dataSlice: { offset: 0, length: 0 },
      filters,
    })
    if (!Array.isArray(found)) return 'unknown'
    return found.length === 0 ? undefined : await readAccount(asText(asRecord(found[0])['pubkey']))
  } catch {
    return 'unknown'
  }
}

export async function loadMarginfiView(wallet: string) {
  const [accounts, found, held] = await Promise.all([
    readAccounts(MARGINFI_BANKS.map(({ bank }) => bank)),
    findMarginfiAccount(wallet),
    Promise.all(MARGINFI_BANKS.map(({ mint }) => readWalletRaw(wallet, mint))),
  ])
  const banks = MARGINFI_BANKS.flatMap((meta, at) => {
    const bank = accounts[at] && decodeMarginfiBank(meta.bank, accounts[at])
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
  const account = found === 'unknown' ? undefined : found
  const balances = account?.balances ?? []
  const positions = balances.flatMap(({ bankPk, assetShares, liabilityShares }) => {
    const row = banks.find(({ meta }) => meta.bank === bankPk)
    if (!row) return []
    const { meta, bank } = row
    return {
      meta,
      amount: sharesToAmount(assetShares, bank.assetShareValue),
      liability: sharesToAmount(liabilityShares, bank.liabilityShareValue),
    }
  })
  return {
    banks,
    account,
    isAccountUnknown: found === 'unknown',
    positions,
    unknownBalances: balances.length - positions.length,
    hasLiabilities: balances.some(({ liabilityShares }) => liabilityShares > 0n),
  }
}

async function readParties(wallet: string, meta: Listed) {
  const [[data], account, tokens] = await Promise.all([
    readAccounts([meta.bank]),
    findMarginfiAccount(wallet),
    readTokenAccount(wallet, meta.mint),
  ])
  if (!data) throw new UserError(t('marginfi.noBank'))
  if (account === 'unknown') throw new UserError(t('marginfi.searchFailed'))
  return { bank: decodeMarginfiBank(meta.bank, data), account, tokens }
}

export async function marginfiDeposit(
  wallet: string,
  meta: Listed,
  amount: bigint,
): Promise<YieldTransaction> {
  assertAmount(amount)
  const { bank, account, tokens } = await readParties(wallet, meta)
  if (bank.operationalState !== 1) throw new UserError(t('marginfi.paused'))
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

export async function marginfiWithdraw(
  wallet: string,
  meta: Listed,
  amount: bigint,
  everything: boolean,
): Promise<YieldTransaction> {
  const { bank, account, tokens } = await readParties(wallet, meta)
  if (!account) throw new UserError(t('marginfi.noAccount'))
  const withdrawal = marginfiWithdrawIx(bank, account, tokens, amount, everything)
  return { instructions: withTokenAccount(tokens, 0n, [withdrawal]), lamports: 0n, computeUnits: 300_000 }
}
