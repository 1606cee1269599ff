import type { ErrorReport } from '#lib/errorReport.ts'

import type { FamilyName, families } from './protocol/families.ts'
import type { MethodsOf } from './protocol/Family.ts'
import type { VaultMethods } from './protocol/vault.ts'

/**
 * Everything that the page can ask of the worker that holds the keys. There is no other way in.
 *
 * An account is named by the `id` of its `WalletAccount`. Values cross as copies; of a failure only the sentence does.
 * The methods are declared in `protocol/`, one file for each family.
 */
export interface KeyringMethods extends VaultMethods, SignerMethods {}

/** What signers answer: the methods of every family but the vault's. */
export type SignerMethods = Intersection<MethodsOf<(typeof families)[Exclude<FamilyName, 'vault'>]>>

type Intersection<Union> = (Union extends unknown ? (member: Union) => void : never) extends (
  all: infer All,
) => void
  ? All
  : never

export type KeyringMethodName = keyof KeyringMethods

/** The page's side of every method: the same arguments, and a promise of the result. */
export type KeyringCalls = {
  readonly [Name in KeyringMethodName]: (
    ...args: Parameters<KeyringMethods[Name]>
  ) => Promise<ReturnType<KeyringMethods[Name]>>
}

/** Page to worker. */
export interface KeyringRequest {
  /** Never used twice in the life of a page. */
  id: number
  method: string
  args: readonly unknown[]
}

/** Worker to page, once for each request. */
export type KeyringReply =
  | { id: number; ok: true; result?: unknown }
  | ({ id: number; ok: false } & ErrorReport)
