// Builds and signs one Monero transaction from what a light-wallet server knows: the account's outputs, and decoys for
// their rings. The server can't take money: the library signs only for outputs that the account's own keys open. It could
// name an absurd fee, which is why the fee has a limit.

import { mostMoneroFee } from '#core/chains/monero/mostMoneroFee.ts'
import type { MoneroSendParams, MoneroSendResult } from '#keyring/core/signRequests.ts'
import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import { askMoneroServer, reasonOf } from './askMoneroServer.ts'
import { loadMoneroLib } from './loadMoneroLib.ts'
import type { MoneroSendCredentials } from './moneroCredentials.ts'

/**
 * All that the prover needs in one object, because `runMoneroProver` hands it to a worker as a
 * single request.
 */
export interface MoneroProverRequest {
  creds: MoneroSendCredentials
  send: MoneroSendParams
}

/**
 * Adds the signed bytes to the result, since building a transaction doesn't send it.
 */
export interface SignedMonero extends MoneroSendResult {
  /** The transaction itself. */
  txHex: string
}

/**
 * One XMR is 10^12 of the smallest units, so 0.5 XMR is 500000000000.
 */
const DECIMALS = 12
/**
 * A ring is the real output and 15 decoys. Hence `mixin` is 15 below, while 16 outputs are
 * requested for each input, one more than the decoys need.
 */
const RING_SIZE = 16
/** 0.002 XMR: smaller outputs cost more than they are worth. */
const DUST = '2000000000'

export async function buildMoneroTransaction(
  { creds, send }: MoneroProverRequest,
  fetch?: Fetch,
): Promise<SignedMonero> {
  const { sweep, priority, lws } = send
  const core = await loadMoneroLib()
  const destination = send.destination.trim()
  // Called for its error alone: an address that can't be read ends the job before any server is
  // asked. The amount is checked next for the same reason.
  core.decodeAddress(destination, 'MAINNET')
  // A sweep takes the number 0 and leaves `amountXmr` unread, so even 'abc' does no harm there.
  const amount = sweep ? 0 : exactAmount(send.amountXmr)

  const ask = async (method: string, body: object, list: string) => {
    const reply = await askMoneroServer(lws, method, body, fetch)
    // A good status is not enough: the reply must be JSON and, where a list is named, hold an
    // array under that name. Anything else becomes a refusal with the status and the start of the
    // text.
    if (reply.ok && reply.json !== undefined && (list === '' || Array.isArray(asRecord(reply.json)[list])))
      return asRecord(reply.json)
    throw new ServiceRefusal('Monero', `Light-wallet server rejected ${method} ${reasonOf(reply)}`)
  }
  const unspentOuts = await ask(
    'get_unspent_outs',
    {
      address: creds.address,
      view_key: creds.privateViewKey,
      amount: '0',
      mixin: RING_SIZE - 1,
      use_dust: true,
      dust_threshold: DUST,
    },
    '',
  )
  // Checked before the library is called, so that an empty account gets an explanation of its own.
  // A missing or malformed list is meant to end here as well.
  if (asList(unspentOuts['outputs']).length === 0)
    throw new UserError(
      'No spendable Monero outputs found — the balance may still be scanning, or funds are still locked (~20 min after receipt).',
    )

  const made = await core
    .createTransaction({
      ...creds,
      destinations: [{ to_address: destination, send_amount: amount }],
      shouldSweep: sweep,
      priority,
      nettype: 'MAINNET',
      unspentOuts,
      // The library calls this with the number of inputs it chose. For two inputs the request
      // carries the amounts ['0', '0'].
      randomOutsCb: (inputs) =>
        ask('get_random_outs', { amounts: Array(inputs).fill('0'), count: RING_SIZE }, 'amount_outs'),
    })
    .catch((error: unknown) => {
      // The library's complaint about too little money is recognised by its wording. Other errors
      // pass through unchanged.
      throw error instanceof Error && /spendable/i.test(error.message) ? new UserError(TOO_LITTLE) : error
    })
  if (!made.serialized_signed_tx) throw new UserError('The Monero transaction could not be built. Try again.')
  const [fee, total] = [BigInt(made.used_fee), BigInt(made.total_sent)]
  // The fee is known only after signing, but nothing has been sent yet, so throwing here costs no
  // money. `total` already includes the fee.
  assertPlausibleFee(fee, total)
  return {
    txHash: made.tx_hash,
    feeXmr: amountText(fee, DECIMALS),
    totalSentXmr: amountText(total, DECIMALS),
    txKey: made.tx_key,
    txHex: made.serialized_signed_tx,
  }
}

const TOO_LITTLE =
  "There isn't enough spendable XMR for the amount and the network fee. What has just arrived, or come back as change, is locked for about 20 minutes."

/**
 * Turns the typed text into base units and back, so the library gets one plain notation. Text that
 * gives no bigint, zero and negative amounts are refused.
 */
function exactAmount(text: string): string {
  const raw = parseAmount(text, DECIMALS)
  if (typeof raw !== 'bigint' || raw <= 0n) throw new UserError('Invalid XMR amount')
  return amountText(raw, DECIMALS)
}

/**
 * A fee equal to the limit passes. For a total of 1 XMR the limit is 0.03 XMR, and for 0.1 XMR it
 * is 0.02. The comparison stays in bigint; only the message uses rounded numbers.
 */
export function assertPlausibleFee(fee: bigint, total: bigint): void {
  if (fee <= mostMoneroFee(total)) return
  throw new UserError(
    `Refusing to send: the network fee this transaction would pay (${(Number(fee) / 1e12).toFixed(6)} XMR) is implausibly large. Your light-wallet server may be misconfigured or malicious — try a different node in Settings.`,
  )
}
