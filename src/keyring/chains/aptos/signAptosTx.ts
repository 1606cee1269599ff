import { ed25519 } from '@noble/curves/ed25519.js'

import { aptosAddress, aptosAddressValue } from '#core/chains/aptos/aptosAddress.ts'
import { type AptosCall, readAptosTransaction } from '#core/chains/aptos/readAptosTransaction.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { fromLittleEndian } from '#lib/bytes/littleEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { edKey } from '#keyring/core/chainKeys.ts'
import type { AptosIntent } from '#keyring/core/signRequests.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer } from '#keyring/worker/context.ts'
import { UserError } from '#lib/UserError.ts'

const TRANSFER = '0x1::aptos_account::transfer'

/** Below it stand the chain's own modules, which can also give an account away. */
const FIRST_ORDINARY_ADDRESS = 16n

/** A node builds these transactions, so each is read back out of its bytes and compared with what was asked for. */
export const signAptosTx: Signer<'signAptosTx'> = (context, accountId, signingMessageHex, intent) =>
  borrowSeed(context, accountId, "Imported-key accounts can't hold Aptos", (seed, derivation) => {
    const message = hexToBytes(signingMessageHex)
    const key = edKey(seed, 'aptos', derivation)
    try {
      const publicKey = ed25519.getPublicKey(key)
      assertAsAsked(message, intent, aptosAddress(publicKey))
      return { publicKey: bytesTo0x(publicKey), signature: bytesTo0x(ed25519.sign(message, key)) }
    } finally {
      wipe(key)
    }
  })

function assertAsAsked(message: Uint8Array, intent: AptosIntent, own: string): void {
  const { sender, call, maxGas, gasPrice, expiresAtSecs, chainId } = readAptosTransaction(message)
  const checks: readonly (readonly [holds: boolean, refusal: string])[] = [
    [bytesTo0x(sender) === own, "transaction isn't from your address."],
    [chainId === intent.chainId, 'the transaction is for another chain.'],
    [maxGas * gasPrice <= intent.maxFeeOctas, 'the network fee is higher than you were shown.'],
    [expiresAtSecs === BigInt(intent.expiresAtSecs), 'the transaction expires at another time.'],
    [isSameFunction(call, intent.function), "the function doesn't match what you asked for."],
    ...(intent.transfer ? transferChecks(call, intent.function, intent.transfer) : routerChecks(call)),
  ]
  const failed = checks.find(([holds]) => !holds)
  if (failed) throw new UserError(`Refusing to sign: ${failed[1]}`)
}

function isSameFunction({ address, module, name }: AptosCall, asked: string): boolean {
  const [askedAddress = '', ...path] = asked.split('::')
  return aptosAddressValue(askedAddress) === address && path.join('::') === `${module}::${name}`
}

function transferChecks(
  { args: [recipient, amount, ...more], typeCount }: AptosCall,
  asked: string,
  transfer: NonNullable<AptosIntent['transfer']>,
) {
  return [
    [asked === TRANSFER && typeCount === 0 && more.length === 0, 'not an APT transfer.'],
    [
      recipient?.length === 32 && fromBigEndian(recipient) === aptosAddressValue(transfer.recipient),
      "the recipient doesn't match what you entered.",
    ],
    [
      amount?.length === 8 && fromLittleEndian(amount) === transfer.amountOctas,
      "the amount doesn't match what you entered.",
    ],
  ] as const
}

function routerChecks({ address }: AptosCall) {
  return [
    [address >= FIRST_ORDINARY_ADDRESS, "the chain's own functions are only called to pay someone."],
  ] as const
}
