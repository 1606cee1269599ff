/*
 * Sends the old device's wallets to the new one: it agrees on a key from the QR text, has the key
 * ring seal the wallets under it, and posts header and sealed blob to the mail contract in one
 * transaction. The size is checked before anything is signed, so a refusal costs no fee.
 */
import { encodeFunctionData } from 'viem'

import type { AccountPayer } from '#chains/evm/evmSigner.ts'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { mailContractAddress, monadChain } from '#chains/mail/monadChain.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { type OnProgress, report } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { sealForPairing } from './pairEnvelope.ts'
import { pairT as t } from './texts.ts'

/**
 * Counts the whole envelope. The header takes 801 bytes, which leaves 15,839 for the sealed
 * wallets.
 */
const PAIR_MAX_ENVELOPE = 16_640

interface Sender extends AccountPayer {
  readonly keyring: Pick<KeyringCalls, 'signEvmTransaction' | 'sealPortable'>
}

/** Seals every wallet of this device for the keys in `qr` and posts it; the account pays. Throws only while sealing. */
export async function sendPairEnvelope(
  sender: Sender,
  qr: string,
  password: string,
  onProgress?: OnProgress,
): Promise<EvmOutcome> {
  const [chain, to] = [monadChain(), mailContractAddress()]
  report(onProgress, { doing: t('pair.step.sealing') })
  const { bucket, key, header } = sealForPairing(qr)
  // The bucket goes in as the additional data. `openPairEnvelope` derives the same value from its
  // session id, so both sides must keep using it.
  const envelope = concatBytes(header, hexToBytes(await sender.keyring.sealPortable(password, key, bucket)))
  if (envelope.length > PAIR_MAX_ENVELOPE) throw new UserError(t('pair.err.tooLarge'))
  const data = encodeFunctionData({
    abi: MAIL_ABI,
    functionName: 'post',
    args: [bucket, bytesTo0x(envelope)],
  })
  return sendCall({
    ...sender,
    chain,
    call: { to, data },
    // Once there is a transaction hash, the step's text is replaced; until then the progress
    // passes unchanged.
    onProgress: (progress) =>
      report(onProgress, { ...progress, ...(progress.hash && { doing: t('pair.step.saving') }) }),
  })
}
