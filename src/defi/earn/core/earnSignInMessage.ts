import { sha256, stringToBytes } from 'viem'

import { canonicalJson } from '#receipts/core/canonicalJson.ts'

const LIFE_MS = 600_000

interface SignIn {
  readonly domain: string
  readonly wallet: string
  readonly action: string
  readonly path: string
  readonly body: object
  readonly nonce: string
  readonly nowMs: number
}

/** An EIP-4361 message that authorises exactly one request: its resources are the body's hash and the path. */
export function earnSignInMessage({ domain, wallet, action, path, body, nonce, nowMs }: SignIn): string {
  return [
    `${domain} wants you to sign in with your Ethereum account:`,
    wallet,
    '',
    `Authorize ${action}`,
    '',
    `URI: https://${domain}`,
    'Version: 1',
    'Chain ID: 1',
    `Nonce: ${nonce}`,
    `Issued At: ${new Date(nowMs).toISOString()}`,
    `Expiration Time: ${new Date(nowMs + LIFE_MS).toISOString()}`,
    'Resources:',
    `- sha256:${sha256(stringToBytes(canonicalJson(body))).slice(2)}`,
    `- path:${path}`,
  ].join('\n')
}
