import { ed25519 } from '@noble/curves/ed25519.js'

import { algorandValidUntilMs, findAlgorandTxn, submitAlgorandTxns } from '#chains/algorand/algorandClient.ts'
import type { CoinSendOptions } from '#chains/sending/coinSend.ts'
import { sendSigned, type SignedPayment } from '#chains/sending/sendSigned.ts'
import {
  type AlgorandFields,
  type AlgorandValue,
  decodeAlgorandMsgpack,
  encodeAlgorandMsgpack,
} from '#core/chains/algorand/algorandMsgpack.ts'
import {
  algorandSigningMessage,
  algorandTxIdBytes,
  encodeAlgorandTxn,
} from '#core/chains/algorand/algorandTransaction.ts'
import { attempt } from '#lib/attempt.ts'
import { bytesToBase32 } from '#lib/encoding/base32.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import type { Outcome } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { UserError } from '#lib/UserError.ts'

import type { RouterSignature } from './algorandRouter.ts'
import { buildAlgorandSwap } from './buildAlgorandSwap.ts'
import { type AlgorandSwapQuote, QUOTE_LIFE_MS } from './quoteAlgorandSwap.ts'
import { algorandSwapT as t } from './texts.ts'

/** About twelve rounds. */
const TIMEOUT_MS = 42_000

/** Swaps a quote once. Done when a block has the group, whose first transaction names it. Never throws. */
export function executeAlgorandSwap(quote: AlgorandSwapQuote, options?: CoinSendOptions): Promise<Outcome> {
  const plan = { from: quote.address, toAddress: 'swap' }
  return payOnce(quote, () =>
    sendSigned({
      timeoutMs: TIMEOUT_MS,
      ...options,
      chain: 'algorand',
      plan,
      sign: (onSigning) => sign(quote, onSigning),
    }),
  )
}

async function sign(quote: AlgorandSwapQuote, onSigning: () => void): Promise<SignedPayment> {
  const { account, keyring, fetch } = quote.payer
  if (Date.now() - quote.createdAt > QUOTE_LIFE_MS) throw new UserError(t('expired'))
  const { group, caps, params } = await buildAlgorandSwap(quote)
  const validUntilMs = algorandValidUntilMs(params)
  const txns = group.map(({ txn }) => txn)
  const encoded = txns.map((txn) => bytesToBase64(encodeAlgorandTxn(txn)))
  const userIdx = group.flatMap(({ signature }, at) => (signature ? [] : [at]))
  onSigning()
  const own = await keyring.signAlgorandGroup(account.id, encoded, userIdx, caps, quote.accountType)
  const signed = group.map(({ txn, signature }, at) =>
    signature ? attachRouterSignature(txn, signature) : (own[userIdx.indexOf(at)] ?? ''),
  )
  const [hash = ''] = txns.map((txn) => bytesToBase32(algorandTxIdBytes(txn)))
  return {
    hash,
    validUntilMs,
    submit: () => submitAlgorandTxns(signed, fetch).then(() => ({ is: 'pending' })),
    // The group ends with the window of our own fee payment at the latest, whatever the router chose.
    lookUp: () => findAlgorandTxn(hash, params.lastValid, fetch),
  }
}

/** The signed transaction in base64. */
function attachRouterSignature(txn: AlgorandFields, { type, value }: RouterSignature): string {
  const proof: [string, AlgorandValue] =
    type === 'secret_key'
      ? ['sig', ed25519.sign(algorandSigningMessage(txn), value.subarray(0, 32))]
      : ['lsig', logicSignature(value)]
  return bytesToBase64(encodeAlgorandMsgpack(new Map([proof, ['txn', txn]])))
}

function logicSignature(bytes: Uint8Array): AlgorandFields {
  const outer = attempt(() => decodeAlgorandMsgpack(bytes))
  const lsig: unknown = outer instanceof Map ? outer.get('lsig') : undefined
  if (!(lsig instanceof Map)) throw new UserError(t('badLogic'))
  return lsig as AlgorandFields
}
