export interface TypedField {
  readonly name: string
  readonly type: string
}

/** An EIP-712 document, complete as the key ring takes it. */
export interface TypedData {
  readonly domain: Readonly<{ name: string; version: string; chainId: number; verifyingContract: string }>
  readonly types: Readonly<Record<string, readonly TypedField[]>>
  readonly primaryType: string
  readonly message: Readonly<Record<string, unknown>>
}

/** "address owner,uint256 value" as a list of fields. */
export function fieldsOf(signature: string): TypedField[] {
  return signature.split(',').map((field) => {
    const [type = '', name = ''] = field.split(' ')
    return { name, type }
  })
}

export function typedData(
  domain: TypedData['domain'],
  primaryType: string,
  fields: readonly TypedField[],
  message: TypedData['message'],
): TypedData {
  const EIP712Domain = fieldsOf('string name,string version,uint256 chainId,address verifyingContract')
  return { domain, types: { EIP712Domain, [primaryType]: fields }, primaryType, message }
}
