import { clipText } from '#guard/core/clipText.ts'
import { personalMessageText, solanaMessageText } from '#guard/core/messageBytes.ts'
import { parseSiwe } from '#guard/core/parseSiwe.ts'
import { isEvmAddress, requestedSigner } from '#guard/pipeline/resolveSigner.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { base58ToBytes, bytesToBase58 } from '#lib/encoding/base58.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { shortAddress } from '#lib/format/address.ts'

import { t } from './texts.ts'
import { type WcPeer, verifiedOriginOf, verifyWarnings } from './wcPeer.ts'

export type SessionNamespaces = Readonly<Record<string, { readonly accounts: readonly string[] }>>

/** WalletConnect sends Solana's parameters as objects, and its messages in base58. */
export function wcParams(method: string, params: unknown): readonly unknown[] {
  if (Array.isArray(params)) return params
  const { transaction, message } = asRecord(params)
  if (method === 'solana_signTransaction' && typeof transaction === 'string') return [transaction]
  if (method === 'solana_signMessage' && typeof message === 'string')
    return [attempt(() => bytesToBase64(base58ToBytes(message))) ?? params]
  return [params]
}

export function wcResult(method: string, result: unknown): unknown {
  const { signature, ...rest } = asRecord(result)
  if (!method.startsWith('solana_') || typeof signature !== 'string') return result
  return { ...rest, signature: bytesToBase58(base64ToBytes(signature)) }
}

/** `chainId` as in CAIP-2: "eip155:143". */
export function sessionAccountFor(namespaces: SessionNamespaces, chainId: string): string | undefined {
  const prefix = `${chainId}:`
  const [namespace = ''] = chainId.split(':')
  return namespaces[namespace]?.accounts.find((account) => account.startsWith(prefix))?.slice(prefix.length)
}

/** Nothing when it can. */
export function checkWcSigner(
  { method, params }: { readonly method: string; readonly params: unknown },
  sessionAccount: string | undefined,
  chainId: string,
): string | undefined {
  if (!sessionAccount) return t('wc.signer.noAccount')
  const askedFor = (signer: string) => t('wc.signer.other', { signer, account: shortAddress(sessionAccount) })
  if (chainId.startsWith('eip155:')) {
    const list = wcParams(method, params)
    const { from } = asRecord(list[0])
    if (method === 'eth_sendTransaction' && from !== undefined && !isEvmAddress(from))
      return t('wc.signer.malformed')
    const signer = requestedSigner(method, list) ?? sessionAccount
    return signer.toLowerCase() === sessionAccount.toLowerCase() ? undefined : askedFor(shortAddress(signer))
  }
  if (!chainId.startsWith('solana:')) return t('wc.signer.network')
  const { pubkey } = asRecord(params)
  return typeof pubkey === 'string' && pubkey !== sessionAccount ? askedFor(clipText(pubkey, 6)) : undefined
}

/** Without a verified origin, a sign-in can't be compared with the site that asks for it. */
export function wcDangerList(peer: WcPeer, method: string, params: readonly unknown[]): string[] {
  const warnings = verifyWarnings(peer)
  if (verifiedOriginOf(peer) || !isSignInRequest(method, params)) return warnings
  return [...warnings, t('wc.signInUnverified', { site: clipText(peer.claimedUrl || peer.name) })]
}

function isSignInRequest(method: string, [first, second]: readonly unknown[]): boolean {
  if (method === 'solana_signMessage')
    return parseSiwe(solanaMessageText(asRecord(first)['message'] ?? first)) !== undefined
  return method === 'personal_sign' && [first, second].some((param) => parseSiwe(personalMessageText(param)))
}
