import { parseNearPublicKey } from './nearPublicKey.ts'

export interface NearAccessKeyInfo {
  readonly publicKey: string
  readonly fullAccess: boolean
  readonly receiverId?: string
  readonly methodNames: readonly string[]
  /** Yocto; none for an unlimited key. */
  readonly allowance?: bigint
  /** A permission newer than this code, which is assumed to allow everything. */
  readonly unknownPermission?: boolean
}

export interface NearKeyRow extends NearAccessKeyInfo {
  readonly kind: 'classic' | 'quantum' | 'other'
  readonly removable: boolean
}

export interface NearKeys {
  /** Which of the wallet's two keys the account has. */
  readonly mode: 'none' | 'classic' | 'quantum' | 'both'
  readonly rows: readonly NearKeyRow[]
  readonly otherFullAccess: number
  readonly otherFullAccessRemovable: number
}

/** Sorts an account's access keys into the wallet's own and others. Nodes list an ML-DSA key by its handle. */
export function classifyNearKeys(
  keys: readonly NearAccessKeyInfo[],
  own: { readonly classicStr: string; readonly quantumHandleStr: string },
): NearKeys {
  const has = (text: string) => keys.some(({ publicKey }) => publicKey === text)
  const mode = modeOf(has(own.classicStr), has(own.quantumHandleStr))
  const rowOf = (key: NearAccessKeyInfo): NearKeyRow => {
    if (key.publicKey === own.quantumHandleStr) return { ...key, kind: 'quantum', removable: false }
    if (key.publicKey === own.classicStr) return { ...key, kind: 'classic', removable: mode === 'both' }
    const isReadable = !key.unknownPermission && parseNearPublicKey(key.publicKey) !== undefined
    return { ...key, kind: 'other', removable: mode !== 'none' && isReadable }
  }
  const rows = keys.map(rowOf).toSorted((a, b) => rank(a) - rank(b))
  const others = rows.filter(({ kind, fullAccess }) => kind === 'other' && fullAccess)
  return {
    mode,
    rows,
    otherFullAccess: others.length,
    otherFullAccessRemovable: others.filter(({ removable }) => removable).length,
  }
}

function modeOf(hasClassic: boolean, hasQuantum: boolean): NearKeys['mode'] {
  if (hasClassic) return hasQuantum ? 'both' : 'classic'
  return hasQuantum ? 'quantum' : 'none'
}

function rank({ kind, fullAccess }: NearKeyRow): number {
  return { quantum: 0, classic: 1, other: fullAccess ? 2 : 3 }[kind]
}
