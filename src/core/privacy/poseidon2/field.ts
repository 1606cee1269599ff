/** The order of BN254's scalar field, in which every confidential value lies. */
export const FIELD_P = 21888242871839275222246405745257275088548364400416034343698204186575808495617n

/** The residue of any integer, negative ones included. */
export function fieldMod(value: bigint): bigint {
  const rest = value % FIELD_P
  return rest < 0n ? rest + FIELD_P : rest
}

export function pow5(value: bigint): bigint {
  const square = fieldMod(value * value)
  return fieldMod(fieldMod(square * square) * value)
}
