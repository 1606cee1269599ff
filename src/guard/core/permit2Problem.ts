export interface Permit2Problem {
  readonly is:
    | 'otherType'
    | 'noType'
    | 'otherContract'
    | 'noContract'
    | 'noWitness'
    | 'noTypes'
    | 'extraField'
    | 'typeUndefined'
    | 'typeMalformed'
    | 'typeRepeats'
    | 'typeForeign'
    | 'typeLacks'
    | 'typeDiffers'
    | 'typeEmpty'
    | 'missing'
    | 'notList'
    | 'notSingle'
    | 'noTokens'
    | 'tooMany'
    | 'invalid'
    | 'entryInvalid'
    | 'nthInvalid'
    | 'entryUnreadable'
    | 'nthUnreadable'
  /** A type's name. Like the next two, the site may have chosen it. */
  readonly name?: string
  readonly field?: string
  readonly type?: string
  /** A count, or an entry's position from 1. */
  readonly n?: number
}
