/*
 * Checks who signed a message and turns every failed check into a Rejected, whose text the REST
 * and socket handlers send to the client. verified rebuilds the typed data from the payload and
 * the field tables, recovers the signer and compares it with the account named inside.
 * assertSignedBy does the same for plain text. Neither remembers nonces; that is left to the
 * caller.
 */
import {
  type Address,
  type Hex,
  type TypedDataDefinition,
  recoverMessageAddress,
  recoverTypedDataAddress,
} from 'viem'

export const VAULT = '0x4e11000000000000000000000000000000007ade'

export interface Signature {
  sig: Hex
  /**
   * JSON text with the typed message under message.
   */
  payload: string
}

/** The venue's no, in its own words. */
export class Rejected extends Error {}

export function must(holds: unknown, reason: string): asserts holds {
  if (!holds) throw new Rejected(reason)
}

/**
 * The order of fields is part of an EIP-712 type's hash. Moving a field or a spread in these
 * tables makes recovery yield another address.
 */
const STAMP = { nonce: 'uint64', deadline: 'uint64' }
const MONEY = { amount: 'uint256', market: 'uint32', flags: 'uint256', ...STAMP }
const KINDS = {
  Order: {
    account: 'address',
    market: 'uint32',
    size: 'int256',
    limitPrice: 'uint256',
    ...STAMP,
    flags: 'uint256',
  },
  OrderCancel: { account: 'address', market: 'uint32', orderId: 'uint64', ...STAMP },
  Deposit: { account: 'address', ...MONEY },
  Withdrawal: { owner: 'address', ...MONEY },
  LeverageUpdate: { account: 'address', market: 'uint32', leverage: 'uint32', flags: 'uint256', ...STAMP },
}

export type Kind = keyof typeof KINDS
export type Message = Record<string, string | number>

export const messageOf = ({ payload }: Signature) => (JSON.parse(payload) as { message: Message }).message

/** The message, if the account that it names has signed it and its time hasn't passed. */
export async function verified(
  kind: Kind,
  signature: Signature,
): Promise<{ signer: Address; message: Message }> {
  const message = messageOf(signature)
  const signed: unknown = {
    domain: { name: 'HelloTrade', version: '1', chainId: 143, verifyingContract: VAULT },
    types: { [kind]: Object.entries(KINDS[kind]).map(([name, type]) => ({ name, type })) },
    primaryType: kind,
    message,
  }
  // A malformed signature or a value that doesn't fit its type ends as undefined, and so as a
  // refusal instead of a crash.
  const signer = await recoverTypedDataAddress({
    ...(signed as TypedDataDefinition),
    signature: signature.sig,
  }).catch(() => undefined)
  // Recovery yields some address for almost any well-formed signature, so the comparison is the
  // real check. Withdrawal names an owner where the others name an account.
  must(signer && same(signer, message['account'] ?? message['owner']), 'Invalid signature')
  // The deadline is in seconds. One that is absent or not a number becomes NaN and fails too.
  must(Number(message['deadline']) * 1000 > Date.now(), 'Signature expired')
  return { signer, message }
}

export async function assertSignedBy(address: string, message: string, signature: string): Promise<void> {
  const signer = await recoverMessageAddress({ message, signature: signature as Hex }).catch(() => '')
  must(same(signer, address), 'Invalid signature')
}

export const same = (one: string, other: unknown): boolean =>
  one.toLowerCase() === String(other).toLowerCase()
