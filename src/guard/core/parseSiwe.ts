import { readAddress } from './typedData.ts'

/** Sign-In with Ethereum, EIP-4361. Scheme and domain are in lower case. */
export interface SiweMessage {
  readonly scheme: string | undefined
  readonly domain: string
  readonly address: string
  readonly uri: string | undefined
  readonly chainId: number | undefined
  readonly statement: string | undefined
}

const HEADING = /^(?:([A-Za-z][A-Za-z0-9+.-]*):\/\/)?(\S+) wants you to sign in with your Ethereum account:$/
const FIELD = /^[A-Z][A-Za-z ]*: /

export function parseSiwe(text: string | undefined): SiweMessage | undefined {
  const lines = text?.split(/\r?\n/) ?? []
  const [heading = '', second = '', third, fourth] = lines
  const [, scheme, domain] = HEADING.exec(heading.trim()) ?? []
  const address = readAddress(second.trim())
  if (!domain || !address) return undefined
  const field = (name: string) =>
    lines
      .find((line) => line.startsWith(`${name}: `))
      ?.slice(name.length + 2)
      .trim()
  const chainId = field('Chain ID') ?? ''
  return {
    scheme: scheme?.toLowerCase(),
    domain: domain.toLowerCase(),
    address,
    uri: field('URI'),
    chainId: /^\d+$/.test(chainId) ? Number(chainId) : undefined,
    statement: third === '' && fourth && !FIELD.test(fourth) ? fourth : undefined,
  }
}
