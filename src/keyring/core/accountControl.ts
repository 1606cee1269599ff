// The kinds of typed data that would hand an account to whoever asks for the signature. A website never needs them,
// and what the page believes about a request doesn't matter here.

import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

export interface TypedData {
  domain: Readonly<Record<string, unknown>>
  types: Readonly<Record<string, readonly { name: string; type: string }[]>>
  primaryType: string
  message: Readonly<Record<string, unknown>>
}

const ACCOUNT_CONTROL_TYPES = new Set([
  'packeduseroperation',
  'useroperation',
  'enrol',
  'sessionexecute',
  'grantsession',
  'erc6538registryentry',
])
const DELEGATOR_DOMAIN_PATTERN = /delegator|delegationmanager|zelvarpasskeyaccount|erc6538registry/

const NAME = /^[^\s()[\],]+$/
const FIELD_TYPE = /^[^\s()[\],]+(?:\[\d*\])*$/

/** Fails with the parser's message when the text is no JSON. */
export function parseTypedData(json: string): TypedData {
  const data: unknown = JSON.parse(json)
  if (!isRecord(data) || !isRecord(data['types']) || typeof data['primaryType'] !== 'string')
    throw new UserError('Refusing to sign: this is not typed data.')
  assertPlainNames(data['types'])
  return {
    domain: isRecord(data['domain']) ? data['domain'] : {},
    types: data['types'] as TypedData['types'],
    primaryType: data['primaryType'],
    message: isRecord(data['message']) ? data['message'] : {},
  }
}

/**
 * What is hashed joins all names with brackets, commas and spaces. A name that holds some itself could spell out a type
 * that is refused, under fields that look like others.
 */
function assertPlainNames(types: Readonly<Record<string, unknown>>): void {
  const isPlain = ([type, fields]: [string, unknown]) =>
    NAME.test(type) &&
    Array.isArray(fields) &&
    fields.every(
      (field) => isRecord(field) && isText(field['name'], NAME) && isText(field['type'], FIELD_TYPE),
    )
  if (!Object.entries(types).every(isPlain))
    throw new UserError('Refusing to sign: the names in this typed data are malformed.')
}

function isText(value: unknown, form: RegExp): boolean {
  return typeof value === 'string' && form.test(value)
}

/** The domain's name without case, spaces and marks, so that no spelling gets past the checks. */
export function domainKey(data: TypedData): string {
  return domainText(data, 'name').replace(/[^a-z0-9]/g, '')
}

export function verifyingContract(data: TypedData): string {
  return domainText(data, 'verifyingContract')
}

function domainText({ domain }: TypedData, field: string): string {
  const value = domain[field]
  return typeof value === 'string' ? value.toLowerCase() : ''
}

/** `ownAddresses`: every address of this wallet, in lower case. */
export function assertNotAccountControl(data: TypedData, ownAddresses: ReadonlySet<string>): void {
  const controls =
    ACCOUNT_CONTROL_TYPES.has(data.primaryType.toLowerCase()) ||
    Object.entries(data.types).some(([name, fields]) => handsOverControl(name.toLowerCase(), fields)) ||
    DELEGATOR_DOMAIN_PATTERN.test(domainKey(data)) ||
    ownAddresses.has(verifyingContract(data))
  if (controls)
    throw new UserError(
      'Refusing to sign: this message would give whoever asked control of your account. ZELVAR never needs a website to sign this.',
    )
}

function handsOverControl(type: string, fields: TypedData['types'][string]): boolean {
  if (ACCOUNT_CONTROL_TYPES.has(type) || type === 'caveat') return true
  // Votes are delegated with a type of the same name, but without these fields.
  return (
    /^delegations?$/.test(type) && fields.some(({ name }) => /^(?:authority|caveats)$/i.test(String(name)))
  )
}
