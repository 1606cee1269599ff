import type { KeyringReply, KeyringRequest, SignerMethods, VaultMethods } from '#keyring/protocol.ts'

import type { Keyring } from './Keyring.ts'
import { signers } from './signers.ts'

/** What the key ring answers itself, with how many arguments reach it. Signers have a table of their own. */
const vaultMethods: {
  readonly [Name in keyof VaultMethods]: Required<Parameters<VaultMethods[Name]>>['length']
} = {
  init: 1,
  state: 0,
  startCreate: 1,
  stageImport: 1,
  finishCreate: 2,
  unlock: 1,
  lock: 0,
  addAccount: 1,
  addWallet: 1,
  importPrivateKey: 1,
  removeAccount: 1,
  confirmPassword: 1,
  revealMnemonic: 2,
  exportVault: 2,
  previewVault: 2,
  sealPortable: 3,
  portableDigest: 1,
  previewPortable: 4,
  restorePortable: 4,
}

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
  if (isNameIn(vaultMethods, method)) {
    const answer: (...args: never[]) => unknown = keyring[method].bind(keyring)
    return answer(...(args.slice(0, vaultMethods[method]) as never[]))
  }
  if (isNameIn(signers, method)) {
    const [argumentCount, load] = signers[method]
    const file: Partial<Record<keyof SignerMethods, (context: Keyring, ...args: never[]) => unknown>> =
      await load()
    return file[method]?.(keyring, ...(args.slice(0, argumentCount) as never[]))
  }
  throw new Error(`Unknown keyring method: ${String(method)}`)
}

/** Names such as "constructor" are on every object, and are no methods. */
function isNameIn<Table extends object>(table: Table, name: PropertyKey): name is keyof Table {
  return Object.hasOwn(table, name)
}
