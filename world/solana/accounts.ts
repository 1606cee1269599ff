/*
 * Reads the accounts of both token programs and shows accounts the way an RPC node does.
 * `showAccount` tries a parsed form if one is asked for, first as a mint and then as a token
 * account, and falls back to encoded bytes. The readers give undefined for an account that isn't
 * theirs, and that is what leads to the fallback.
 */
import type { Address, EncodedAccount } from '@solana/kit'
import { getBase58Decoder } from '@solana/kit'
import {
  getMintDecoder,
  getMintSize,
  getTokenDecoder,
  getTokenSize,
  TOKEN_PROGRAM_ADDRESS,
} from '@solana-program/token'
import type { LiteSVM } from 'litesvm'

export const TOKEN_2022 = 'TokenzQdBNbLqP5VEhdkAS6EPFLC1PHnBqCXEpPxuEb' as Address
export const TOKEN_PROGRAMS: readonly Address[] = [TOKEN_PROGRAM_ADDRESS, TOKEN_2022]

export interface TokenAmount {
  amount: string
  decimals: number
  uiAmount: number
  uiAmountString: string
}

/**
 * The padding leaves at least one digit before the point. With 6 decimals, 1500000 becomes
 * "1.500000" and then "1.5", and 5 becomes "0.000005". `amount` stays exact, while `uiAmount` is a
 * double and can lose digits.
 */
export function tokenAmount(raw: bigint, decimals: number): TokenAmount {
  const digits = raw.toString().padStart(decimals + 1, '0')
  const cut = digits.length - decimals
  const text = `${digits.slice(0, cut)}.${digits.slice(cut)}`.replace(/\.?0+$/, '')
  return { amount: raw.toString(), decimals, uiAmount: Number(text), uiAmountString: text }
}

/** Both token programs begin their accounts alike; the newer one may append extensions, after a byte that tells what the account is. */
export function readToken(account: EncodedAccount) {
  // The owner is checked before the bytes, since another program's data could have the same
  // length. A plain mint is shorter than a token account and fails the length test.
  if (!TOKEN_PROGRAMS.includes(account.programAddress) || account.data.length < getTokenSize())
    return undefined
  return getTokenDecoder().decode(account.data)
}

export function readMint(account: EncodedAccount) {
  if (!TOKEN_PROGRAMS.includes(account.programAddress) || account.data.length < getMintSize())
    return undefined
  // An extended mint is padded to a token account's length, and the next byte is 1 for a mint. An
  // account of just that length has no such byte, so the comparison fails and it isn't taken for a
  // mint.
  if (account.data.length >= getTokenSize() && account.data[getTokenSize()] !== 1) return undefined
  return getMintDecoder().decode(account.data)
}

type Encoding = 'base58' | 'base64' | 'jsonParsed'

export interface View {
  encoding?: Encoding
  dataSlice?: { offset: number; length: number }
}

/** An account as nodes write it. What has no parsed form is given in base64. */
export function showAccount(svm: LiteSVM, account: EncodedAccount, { encoding, dataSlice }: View): object {
  const { data, executable, lamports, programAddress: owner } = account
  // The slice applies to encoded bytes only. A parsed form is shown whole, and `space` below gives
  // the full length in either case.
  const cut = dataSlice ? data.slice(dataSlice.offset, dataSlice.offset + dataSlice.length) : data
  const parsed = encoding === 'jsonParsed' ? parse(svm, account) : undefined
  return {
    data:
      parsed ??
      (encoding === 'base58'
        ? [getBase58Decoder().decode(cut), 'base58']
        : [Buffer.from(cut).toString('base64'), 'base64']),
    executable,
    lamports: Number(lamports),
    owner,
    rentEpoch: 2 ** 64,
    space: data.length,
  }
}

function parse(svm: LiteSVM, account: EncodedAccount): object | undefined {
  const program = account.programAddress === TOKEN_2022 ? 'spl-token-2022' : 'spl-token'
  const space = account.data.length
  // The mint has to be tried first. An extended one is long enough to pass `readToken`, which
  // doesn't look at the byte that tells the kind.
  const mint = readMint(account)
  if (mint) {
    const { decimals, supply, isInitialized } = mint
    // The supply is a 64-bit number, which a JSON number can't hold exactly, so it goes out as
    // text.
    const info = { decimals, supply: supply.toString(), isInitialized, ...authorities(mint) }
    return { program, space, parsed: { type: 'mint', info } }
  }
  const token = readToken(account)
  if (!token) return undefined
  const info = {
    isNative: token.isNative.__option === 'Some',
    mint: token.mint,
    owner: token.owner,
    state: token.state === 2 ? 'frozen' : 'initialized',
    tokenAmount: tokenAmount(token.amount, decimalsOf(svm, token.mint)),
  }
  return { program, space, parsed: { type: 'account', info } }
}

function authorities(mint: ReturnType<ReturnType<typeof getMintDecoder>['decode']>): object {
  // The decoder gives an option object, where RPC answers have the address itself or null.
  const address = (option: typeof mint.mintAuthority) => (option.__option === 'Some' ? option.value : null)
  return { mintAuthority: address(mint.mintAuthority), freezeAuthority: address(mint.freezeAuthority) }
}

/**
 * Gives 0 if the mint has no account or can't be read as one, so an amount is then shown in its
 * raw units.
 */
export function decimalsOf(svm: LiteSVM, mint: Address): number {
  const account = svm.getAccount(mint)
  return (account.exists && readMint(account)?.decimals) || 0
}
