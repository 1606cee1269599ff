import { SOLANA_ADDRESS } from '#core/chains/addressClass.ts'

import { readAddress } from './typedData.ts'

/** Sign-In with Ethereum, EIP-4361, or Solana's copy of it. Scheme and domain are in lower case. */
export interface SiweMessage {
  readonly scheme: string | undefined
  readonly domain: string
  readonly address: string
  readonly uri: string | undefined
  readonly chainId: number | undefined
  readonly statement: string | undefined
}

const HEADING =
  /^(?:([A-Za-z][A-Za-z0-9+.-]*):\/\/)?(\S+) wants you to sign in with your (Ethereum|Solana) account:$/
const FIELD = /^[A-Z][A-Za-z ]*: /

export function parseSiwe(text: string | undefined): SiweMessage | undefined {
  const lines = text?.split(/\r?\n/) ?? []
  const [heading = '', second = '', third, fourth] = lines
  const [, scheme, domain, family] = HEADING.exec(heading.trim()) ?? []
  const address = family === 'Solana' ? SOLANA_ADDRESS.exec(second.trim())?.[0] : readAddress(second.trim())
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
