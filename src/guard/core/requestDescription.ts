export interface DescriptionLine {
  readonly label: string
  readonly value: string
}

export interface RequestDescription {
  readonly method: string
  /** The title. */
  readonly human: string
  readonly lines: readonly DescriptionLine[]
  /** No line says what is signed. Only the raw request does. */
  readonly isUnexplained?: true
  readonly warnings: readonly string[]
  /** What the person must acknowledge; missing when there is nothing. */
  readonly danger?: readonly string[]
}

export interface DescriptionFragment {
  readonly lines: readonly DescriptionLine[]
  readonly danger: readonly string[]
}
