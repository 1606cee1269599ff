import { asRecord, asText } from '#lib/asValue.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import type { Persona } from '#social/personas/Persona.ts'

/** Who acts on Lens: a persona that manages somebody's account there. */
export interface LensActor extends Persona {
  readonly address: Hex
}

/** An account on Lens. Its name and picture are a stranger's. */
export interface LensAccount {
  readonly address: Hex
  readonly owner: Hex
  /** The persona acts for it without owning it. */
  readonly managed: boolean
  readonly canExecute: boolean
  readonly handle: string | null
  readonly name: string | null
  readonly picture: string | null
}

export const LENS_HANDLE = /^[a-z0-9_-]{1,40}$/

/** The fields that `readLensAccount` reads. */
export const ACCOUNT_FIELDS = 'address owner username { localName value } metadata { name picture }'

export function readLensAccount(
  raw: unknown,
  role: Pick<LensAccount, 'managed' | 'canExecute'> = { managed: false, canExecute: false },
): LensAccount | undefined {
  const { address, owner, username, metadata } = asRecord(raw)
  if (!isHex(address, 20) || !isHex(owner, 20)) return undefined
  const { name, picture } = asRecord(metadata)
  const handle = asText(asRecord(username)['localName'])
  const link = asText(picture).slice(0, 500)
  return {
    address,
    owner,
    ...role,
    handle: LENS_HANDLE.test(handle) ? handle : null,
    name: asText(name).slice(0, 80) || null,
    picture: link.startsWith('https://') ? link : null,
  }
}
