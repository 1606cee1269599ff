// Reports every way in which a message departs from Permit2's own types. What it can't fully confirm counts as unlimited.

import { PERMIT2_ADDRESS } from '#config/deployment/routes.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'

import { isNeverExpiring, isUnlimitedAmount } from './allowance.ts'
import type { Permit2Problem } from './permit2Problem.ts'
import { type SiteTypedData, readAddress, readTypedData, readUint } from './typedData.ts'

/** zkSync derives contract addresses differently, so it has a Permit2 of its own. */
const ZKSYNC = { chainId: 324n, permit2: '0x0000000000225e31d15943971f47ad3022f714fa' }
const PERMIT2_MAX_TOKENS = 50

export interface Permit2Token {
  readonly token: string | undefined
  readonly amount: bigint | undefined
  /** Only an allowance has one. */
  readonly expiration: bigint | undefined
}

export interface Permit2Reading {
  /** An allowance lasts until it expires; a transfer can be used once, before its deadline. */
  readonly kind: 'allowance' | 'transfer'
  readonly primaryType: string
  /** It also signs order data that the site defines. */
  readonly witness: boolean
  /** The first 50 of `count`. */
  readonly tokens: readonly Permit2Token[]
  readonly count: number
  readonly spender: string | undefined
  readonly deadline: bigint | undefined
  /** It is addressed to a Permit2 contract. */
  readonly canonical: boolean
  readonly unlimited: boolean
  readonly neverExpires: boolean
  /** In the order found. */
  readonly problems: readonly Permit2Problem[]
}

interface Shape {
  readonly kind: Permit2Reading['kind']
  readonly batch: boolean
  readonly witness: boolean
}

const SINGLE_ALLOWANCE: Shape = { kind: 'allowance', batch: false, witness: false }

const PERMIT2_TYPES: ReadonlyMap<string, Shape> = new Map([
  ['PermitSingle', SINGLE_ALLOWANCE],
  ['PermitBatch', { kind: 'allowance', batch: true, witness: false }],
  ['PermitTransferFrom', { kind: 'transfer', batch: false, witness: false }],
  ['PermitBatchTransferFrom', { kind: 'transfer', batch: true, witness: false }],
  ['PermitWitnessTransferFrom', { kind: 'transfer', batch: false, witness: true }],
  ['PermitBatchWitnessTransferFrom', { kind: 'transfer', batch: true, witness: true }],
])

/** Field names with their types; the witness may have any. */
type FieldTypes = ReadonlyMap<string, string | undefined>

const SCHEMAS = {
  allowance: {
    list: 'details',
    entryType: 'PermitDetails',
    entry: { token: 'address', amount: 'uint160', expiration: 'uint48', nonce: 'uint48' },
    rest: { spender: 'address', sigDeadline: 'uint256' },
    deadline: 'sigDeadline',
  },
  transfer: {
    list: 'permitted',
    entryType: 'TokenPermissions',
    entry: { token: 'address', amount: 'uint256' },
    rest: { spender: 'address', nonce: 'uint256', deadline: 'uint256' },
    deadline: 'deadline',
  },
} as const

/** `address` is in lower case. */
export function isPermit2Address(address: string, chainId: unknown): boolean {
  return (
    address === PERMIT2_ADDRESS || (address === ZKSYNC.permit2 && readUint(chainId, 64) === ZKSYNC.chainId)
  )
}

/** Nothing when the data shows no sign of being Permit2. */
export function readPermit2(typedData: unknown): Permit2Reading | undefined {
  const data = readTypedData(typedData)
  if (!data) return undefined
  const { domain, primaryType, message } = data
  const contract = asText(domain['verifyingContract']).toLowerCase()
  const canonical = isPermit2Address(contract, domain['chainId'])
  const known = PERMIT2_TYPES.get(primaryType)
  const isNamed = asText(domain['name']).toLowerCase() === 'permit2'
  const shape = known ?? permit2ShapeOf(message) ?? (canonical || isNamed ? SINGLE_ALLOWANCE : undefined)
  if (!shape) return undefined

  const { kind, witness } = shape
  const problems: Permit2Problem[] = []
  if (!known) problems.push(primaryType ? { is: 'otherType', name: primaryType } : { is: 'noType' })
  if (!canonical) problems.push({ is: contract ? 'otherContract' : 'noContract' })
  const witnessField = (known && witnessFieldOf(data)) ?? 'witness'
  if (known) problems.push(...typeProblems(data, known, witnessField))

  const entries = entriesOf(message, shape, problems)
  const tokens = entries
    .slice(0, PERMIT2_MAX_TOKENS)
    .map((entry, at) => readEntry(entry, kind, entries.length > 1 ? at + 1 : undefined, problems))
  const field = fieldReader(message, { is: 'invalid' }, problems)
  const spender = field('spender', readAddress)
  const deadline = field(SCHEMAS[kind].deadline, uint(256))
  if (kind === 'transfer') field('nonce', uint(256))
  if (witness && !isPresent(message[witnessField])) problems.push({ is: 'noWitness' })

  const ends = kind === 'transfer' ? [deadline] : tokens.map(({ expiration }) => expiration)
  return {
    kind,
    primaryType,
    witness,
    tokens,
    count: entries.length,
    spender,
    deadline,
    canonical,
    unlimited:
      problems.length > 0 || tokens.some(({ amount }) => amount === undefined || isUnlimitedAmount(amount)),
    neverExpires: ends.length === 0 || ends.some((end) => end === undefined || isNeverExpiring(end)),
    problems,
  }
}

const isPresent = (value: unknown) => value !== undefined && value !== null
const uint = (bits: number) => (value: unknown) => readUint(value, bits)

function permit2ShapeOf({
  permitted,
  details,
  spender,
  witness,
}: SiteTypedData['message']): Shape | undefined {
  const holdsEntries = (field: unknown) =>
    [field].flat().some((entry) => isRecord(entry) && ('token' in entry || 'amount' in entry))
  if (isPresent(permitted) && (holdsEntries(permitted) || isPresent(spender)))
    return { kind: 'transfer', batch: Array.isArray(permitted), witness: isPresent(witness) }
  if (holdsEntries(details) && isPresent(spender))
    return { kind: 'allowance', batch: Array.isArray(details), witness: false }
  return undefined
}

/** The site names the witness: it is the one field that Permit2 doesn't define. */
function witnessFieldOf({ types, primaryType }: SiteTypedData): string | undefined {
  const declared = types?.[primaryType]
  if (!Array.isArray(declared)) return undefined
  const own = [SCHEMAS.transfer.list, ...Object.keys(SCHEMAS.transfer.rest)]
  const others = declared
    .map((field) => asText(asRecord(field)['name']))
    .filter((name) => !own.includes(name))
  return others.length === 1 ? others[0] : undefined
}

function typeProblems(
  { types, primaryType, message }: SiteTypedData,
  shape: Shape,
  witnessField: string,
): Permit2Problem[] {
  const { list, entryType, entry, rest } = SCHEMAS[shape.kind]
  const expected: FieldTypes = new Map<string, string | undefined>([
    [list, shape.batch ? `${entryType}[]` : entryType],
    ...Object.entries(rest),
    ...(shape.witness ? [[witnessField, undefined] as const] : []),
  ])
  const problem: Permit2Problem | undefined = types
    ? (checkTypeDefinition(types[primaryType], primaryType, expected) ??
      checkTypeDefinition(types[entryType], entryType, new Map(Object.entries(entry))))
    : { is: 'noTypes' }
  const extras = Object.keys(message).filter((field) => !expected.has(field))
  return [...(problem ? [problem] : []), ...extras.map((field) => ({ is: 'extraField', field }) as const)]
}

function checkTypeDefinition(
  definition: unknown,
  name: string,
  expected: FieldTypes,
): Permit2Problem | undefined {
  if (!Array.isArray(definition)) return { is: 'typeUndefined', name }
  const declared = new Map<string, string>()
  for (const { name: field, type } of definition.map(asRecord)) {
    if (typeof field !== 'string' || typeof type !== 'string') return { is: 'typeMalformed', name }
    if (declared.has(field)) return { is: 'typeRepeats', name, field }
    declared.set(field, type)
  }
  if (declared.size !== expected.size) return { is: 'typeForeign', name }
  for (const [field, wanted] of expected) {
    const type = declared.get(field)
    if (type === undefined) return { is: 'typeLacks', name, field }
    if (wanted !== undefined && type !== wanted) return { is: 'typeDiffers', name, field, type }
    if (type === '') return { is: 'typeEmpty', name, field }
  }
  return undefined
}

function entriesOf(
  message: SiteTypedData['message'],
  { kind, batch }: Shape,
  problems: Permit2Problem[],
): readonly unknown[] {
  const { list } = SCHEMAS[kind]
  const value = message[list]
  if (!isPresent(value)) {
    problems.push({ is: 'missing', field: list })
    return []
  }
  if (Array.isArray(value) !== batch) problems.push({ is: batch ? 'notList' : 'notSingle', field: list })
  const entries: readonly unknown[] = Array.isArray(value) ? value : [value]
  if (entries.length === 0) problems.push({ is: 'noTokens' })
  if (entries.length > PERMIT2_MAX_TOKENS) problems.push({ is: 'tooMany', n: entries.length })
  return entries
}

/** `n` is the entry's position in a batch. */
function readEntry(
  entry: unknown,
  kind: Shape['kind'],
  n: number | undefined,
  problems: Permit2Problem[],
): Permit2Token {
  if (!isRecord(entry)) {
    problems.push(n ? { is: 'nthUnreadable', n } : { is: 'entryUnreadable' })
    return { token: undefined, amount: undefined, expiration: undefined }
  }
  const field = fieldReader(entry, n ? { is: 'nthInvalid', n } : { is: 'entryInvalid' }, problems)
  const token = field('token', readAddress)
  if (kind === 'transfer') return { token, amount: field('amount', uint(256)), expiration: undefined }
  const read = { token, amount: field('amount', uint(160)), expiration: field('expiration', uint(48)) }
  field('nonce', uint(48))
  return read
}

function fieldReader(
  fields: Readonly<Record<string, unknown>>,
  ifInvalid: Permit2Problem,
  problems: Permit2Problem[],
) {
  return <Value>(name: string, read: (value: unknown) => Value | undefined) => {
    const value = read(fields[name])
    if (value === undefined) problems.push({ ...ifInvalid, field: name })
    return value
  }
}
