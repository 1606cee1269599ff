/*
 * Signs small payments for tests with keys that are made from plain numbers.
 */
import type { TransactionSerializable } from 'viem'
import { privateKeyToAccount } from 'viem/accounts'

import type { Hex } from '#lib/encoding/hex.ts'

export const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

/**
 * The number is the key itself in hex: 26 gives `0x`, 62 zeros and `1a`. It must be at least 1, as
 * zero is no valid key.
 */
export const payer = (number = 1) => privateKeyToAccount(`0x${number.toString(16).padStart(64, '0')}`)

/** A payment on Monad that can cost 7 wei and 21,000 times 10. */
export function signedTx(more: object = {}, signer = 1): Promise<Hex> {
  // A `gasPrice` makes a legacy transaction, which can't carry `maxFeePerGas` as well.
  const fees = 'gasPrice' in more ? {} : { maxFeePerGas: 10n }
  const tx = { chainId: 143, to: MIRA, value: 7n, nonce: 0, gas: 21_000n, ...fees, ...more }
  return payer(signer).signTransaction(tx as TransactionSerializable)
}
