import { encodeFunctionData } from 'viem'

import { hasCode } from '#chains/evm/hasCode.ts'
import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import { currentMaxFee, mailContractAddress, monadClient } from '#chains/mail/monadChain.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import { STEALTH_ANNOUNCER_ABI, STEALTH_ANNOUNCER_ADDRESS } from '#core/privacy/stealth/stealthContracts.ts'
import { nativeStealthMetadata, tokenStealthMetadata } from '#core/privacy/stealth/stealthMetadata.ts'
import { STEALTH_ANNOUNCEMENTS_TOPIC, encodeAnnouncement } from '#core/privacy/stealth/stealthRecords.ts'
import { STEALTH_SCHEME_SECP256K1 } from '#core/privacy/stealth/stealthSchemes.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { KNOWN_TOKENS, type KnownToken, knownToken } from './core/knownTokens.ts'
import { makeStealthAddress } from './makeStealthAddress.ts'
import type { StealthRecipient } from './resolveStealth.ts'
import { stealthT as t } from './texts.ts'

export interface StealthStep {
  readonly to: Hex
  readonly data?: Hex
  readonly value?: bigint
}

/** The transactions of one private payment. It is made once: going on with it pays the same one-time address. */
export interface StealthPlan {
  readonly stealthAddress: Hex
  readonly announce: readonly StealthStep[]
  readonly payments: readonly StealthStep[]
  /** MON that comes along with a token, so that the recipient can move it. */
  readonly stipend: bigint
  readonly label: string
  /** None for MON. */
  readonly token: KnownToken | undefined
  readonly amount: bigint
}

const STIPEND_GAS = 300_000n
const LEAST_STIPEND_WEI = 2n * 10n ** 16n
/** It is given away, and one node says what gas costs. */
const MOST_STIPEND_WEI = 10n ** 18n

/** What moving a token will cost its recipient, with room for dearer days. */
export async function feeStipend(): Promise<bigint> {
  const wei = (await currentMaxFee()) * STIPEND_GAS
  if (wei > MOST_STIPEND_WEI) return MOST_STIPEND_WEI
  return wei > LEAST_STIPEND_WEI ? wei : LEAST_STIPEND_WEI
}

export const planSteps = ({ announce, payments }: StealthPlan): readonly StealthStep[] => [
  ...announce,
  ...payments,
]

/** Signs and sends nothing. `tokenAddress` is none for MON. */
export async function planStealthSend(
  recipient: StealthRecipient,
  tokenAddress: string | undefined,
  amount: bigint,
  stipend = 0n,
): Promise<StealthPlan> {
  const { meta, scheme, label } = recipient
  if (amount <= 0n) throw new UserError(t('nothingToSend'))
  if (stipend < 0n) throw new RangeError('Bad fee stipend.')
  const token = tokenAddress === undefined ? undefined : knownToken(tokenAddress)
  if (tokenAddress !== undefined && !token) throw new UserError(t('onlyKnown', { symbols: KNOWN_SYMBOLS }))

  const { stealthAddress, ephemeralPubKey, viewTag } = makeStealthAddress(meta, scheme)
  const metadata = token
    ? tokenStealthMetadata(viewTag, token.address, amount)
    : nativeStealthMetadata(viewTag, amount)
  const record = encodeAnnouncement({ schemeId: scheme, stealthAddress, ephemeralPubKey, metadata })
  const announce: StealthStep[] = [
    {
      to: mailContractAddress(),
      data: encodeFunctionData({
        abi: MAIL_ABI,
        functionName: 'post',
        args: [STEALTH_ANNOUNCEMENTS_TOPIC, bytesTo0x(record)],
      }),
    },
  ]
  if (scheme === STEALTH_SCHEME_SECP256K1 && (await mustAnnounceForAll(recipient)))
    announce.push({
      to: STEALTH_ANNOUNCER_ADDRESS,
      data: encodeFunctionData({
        abi: STEALTH_ANNOUNCER_ABI,
        functionName: 'announce',
        args: [scheme, stealthAddress, bytesTo0x(ephemeralPubKey), bytesTo0x(metadata)],
      }),
    })
  const withToken = token ? stipend : 0n
  return {
    stealthAddress,
    announce,
    payments: [
      ...(withToken > 0n ? [{ to: stealthAddress, value: withToken }] : []),
      token ? tokenTransfer(token.address, stealthAddress, amount) : { to: stealthAddress, value: amount },
    ],
    stipend: withToken,
    label,
    token,
    amount,
  }
}

const KNOWN_SYMBOLS = [...KNOWN_TOKENS.values()].map(({ symbol }) => symbol).join(', ')

/** Other wallets read only the standard announcer. Only whoever posts into the mail contract surely has a ZELVAR wallet. */
async function mustAnnounceForAll({ via }: StealthRecipient): Promise<boolean> {
  if (await hasCode(monadClient(), STEALTH_ANNOUNCER_ADDRESS)) return true
  if (via !== 'mail') throw new UserError(t('noAnnouncer'), { code: 'no-announcer' })
  return false
}
