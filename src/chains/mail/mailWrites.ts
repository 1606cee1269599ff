// Everything that an account writes to the mail contract comes from its mail key, never from its own address.
// Like `sendCall`, none of this throws; the block of a write that is done is its receipt's.

import { encodeFunctionData, size } from 'viem'

import type { AccountPayer, EvmPayer, EvmSigner } from '#chains/evm/evmSigner.ts'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { nativePayment } from '#chains/evm/nativePayment.ts'
import { type CallOptions, type SendCall, sendCall } from '#chains/evm/sendCall.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'

import { mailContractAddress, monadChain } from './monadChain.ts'
import { t } from './texts.ts'

export interface MailSender extends Pick<SendCall, 'intent' | 'onProgress' | 'nonce' | 'timeoutMs'> {
  readonly accountId: string
  readonly rotation: number
  readonly keyring: Pick<KeyringCalls, 'mailAddress' | 'mailSignTx' | 'signMailHandleTx'>
  /** Gets what the mail key has signed. If it rejects, nothing is broadcast. */
  readonly beforeBroadcast?: (signed: Hex, nonce: number) => Promise<void>
}

export function publishMailBundle(sender: MailSender, bundle: Hex, selfSig: Hex): Promise<EvmOutcome> {
  return sendMailTx(
    sender,
    encodeFunctionData({ abi: MAIL_ABI, functionName: 'publish', args: [bundle, selfSig] }),
    500_000n,
  )
}

/** The only write that passes the signing confirmation. */
export function claimHandleTx(sender: MailSender, handle: string): Promise<EvmOutcome> {
  return sendMailTx(
    sender,
    encodeFunctionData({ abi: MAIL_ABI, functionName: 'claim', args: [handle] }),
    200_000n,
    'signMailHandleTx',
  )
}

export function postEnvelope(sender: MailSender, bucket: Hex, payload: Hex): Promise<EvmOutcome> {
  const gas = postGas([payload])
  return sendMailTx(
    sender,
    encodeFunctionData({ abi: MAIL_ABI, functionName: 'post', args: [bucket, payload] }),
    gas > 300_000n ? gas : 300_000n,
  )
}

/** In one transaction, and so in one block. */
export function postEnvelopes(
  sender: MailSender,
  buckets: readonly Hex[],
  payloads: readonly Hex[],
): Promise<EvmOutcome> {
  return sendMailTx(
    sender,
    encodeFunctionData({ abi: MAIL_ABI, functionName: 'postMany', args: [buckets, payloads] }),
    postGas(payloads),
  )
}

/** Gas money for the mail key. The transfer links the payer's address to the mail address for anybody to see. */
export function fundMailAddress(
  sender: MailSender,
  payer: AccountPayer,
  valueWei: bigint,
): Promise<EvmOutcome> {
  return send(sender, (address) => ({
    ...payer,
    call: { to: address, value: valueWei },
    // Nobody to pay again: this key moves no tokens.
    record: { ...nativePayment(monadChain(), address, valueWei), use: 'topUp' },
    once: 'mail key',
  }))
}

function sendMailTx(
  sender: MailSender,
  data: Hex,
  defaultGas: bigint,
  method: 'mailSignTx' | 'signMailHandleTx' = 'mailSignTx',
): Promise<EvmOutcome> {
  const { keyring, accountId, rotation, beforeBroadcast } = sender
  const sign: EvmSigner['sign'] = async (transaction) => {
    const signed = await keyring[method](accountId, rotation, transaction)
    await beforeBroadcast?.(signed, transaction.nonce ?? 0)
    return signed
  }
  return send(sender, (address) => ({
    signer: { address, sign },
    call: { to: mailContractAddress(), data },
    gas: { fallback: defaultGas },
    errorAbi: MAIL_ABI,
    wouldRevert,
  }))
}

async function send(
  { keyring, accountId, rotation, intent, onProgress, nonce, timeoutMs }: MailSender,
  request: (mailAddress: Hex) => EvmPayer & CallOptions & Pick<SendCall, 'call'>,
): Promise<EvmOutcome> {
  let call: SendCall
  try {
    call = {
      ...request(await keyring.mailAddress(accountId, rotation)),
      chain: monadChain(),
      onProgress,
      ...(intent && { intent }),
      ...(nonce !== undefined && { nonce }),
      ...(timeoutMs !== undefined && { timeoutMs }),
    }
  } catch (error) {
    return unsent(error)
  }
  return sendCall(call)
}

function postGas(payloads: readonly Hex[]): bigint {
  return payloads.reduce((gas, payload) => gas + 60n * BigInt(size(payload)), 200_000n)
}

function wouldRevert(reason: string): string | undefined {
  if (reason === 'HandleTaken') return t('handleTaken')
  if (reason === 'BadHandle') return t('badHandle')
  return reason === 'NotPublished' ? t('notPublished') : undefined
}
