import type { KeyringReply, KeyringRequest } from '#keyring/protocol.ts'
import { declarationOf } from '#keyring/protocol/declarationOf.ts'

import type { Keyring } from './Keyring.ts'
import { signers } from './signers.ts'

type Method = (...args: unknown[]) => unknown

/** Answers each request once. Of a failure only its sentence leaves. */
export async function handleKeyringMessage(
  keyring: Keyring,
  { id, method, args }: KeyringRequest,
  post: (reply: KeyringReply) => void,
): Promise<void> {
  try {
    post({ id, ok: true, result: await run(keyring, method, args) })
  } catch (error) {
    post({ id, ok: false, error: error instanceof Error ? error.message : String(error) })
  }
}

async function run(keyring: Keyring, method: string, args: readonly unknown[]): Promise<unknown> {
  const declaration = declarationOf(method)
  if (!declaration) throw new Error(`Unknown keyring method: ${String(method)}`)
  const { family, argumentCount } = declaration
  const taken = args.slice(0, argumentCount)
  if (family === 'vault') return (Reflect.get(keyring, method) as Method).apply(keyring, taken)
  const signer = Reflect.get(await signers[family](), method) as Method
  return signer(keyring, ...taken)
}
