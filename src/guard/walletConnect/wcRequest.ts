import { clipText } from '#guard/core/clipText.ts'
import { isEvmAddress, requestedSigner } from '#guard/pipeline/resolveSigner.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { base58ToBytes, bytesToBase58 } from '#lib/encoding/base58.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { shortAddress } from '#lib/format/address.ts'

import { t } from './texts.ts'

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
