import type { KeyringReply, KeyringRequest } from '#keyring/protocol.ts'
import { declarationOf } from '#keyring/protocol/declarationOf.ts'
import { reportOf } from '#lib/errorReport.ts'

import type { Keyring } from './Keyring.ts'
import { signers } from './signers.ts'

type Method = (...args: unknown[]) => unknown

/** Answers each request once. Of a failure only its sentence leaves, and who wrote it. */
export async function handleKeyringMessage(
  keyring: Keyring,
  { id, method, args }: KeyringRequest,
  post: (reply: KeyringReply) => void,
): Promise<void> {
  try {
    post({ id, ok: true, result: await run(keyring, method, args) })
  } catch (error) {
    post({ id, ok: false, ...reportOf(error) })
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
