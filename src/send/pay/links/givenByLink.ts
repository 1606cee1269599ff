import { type Hex, zeroAddress } from 'viem'

import { givenBack, type PaidOut } from '#chains/payments.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'

import { escrowAddress, readPayLink } from './escrow.ts'

/** What a link gives, for the list of payments. Nothing where Monad doesn't say, or the wallet doesn't know the token. */
export async function givenByLink(claimKey: Hex): Promise<PaidOut | undefined> {
  const { token, amount } = (await readPayLink(claimKey).catch(() => undefined)) ?? {}
  const coin = token && curatedToken('monad', token === zeroAddress ? 'native' : token)
  if (!coin || !amount) return undefined
  return { ...givenBack(escrowAddress(), coin), amount: displayNumber(amount, coin.decimals), use: 'claim' }
}
