import type { EvmOutcome } from '#chains/evm/followCall.ts'
import type { GasPolicy } from '#chains/evm/examineCall.ts'
import { nativePayment } from '#chains/evm/nativePayment.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { atMost } from '#lib/atMost.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import { payOnce } from '#lib/payOnce.ts'
import { withLockIfFree } from '#lib/withLock.ts'
import { UserError, isUserError } from '#lib/UserError.ts'
import { liveCheck } from '#social/inscription/liveCheck.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import { type SendOptions, sendAsPersona } from '#social/personas/sendAsPersona.ts'

import { t } from './texts.ts'

const READS_AT_ONCE = 4

interface Terms {
  readonly address: Hex | ''
  readonly gas: GasPolicy
  readonly signer: 'signSocialEditionTx' | 'signSocialGliskTx'
  /** In the person's language. */
  readonly notLive: () => string
  readonly tooMuchGas: () => string
  /** The contract's reason for a refusal, if the failure names one. */
  readonly reasonOf: (failure: unknown) => string | undefined
}

export interface SaleCall {
  readonly data: Hex
  readonly value?: bigint
}

export interface SaleContract {
  readonly isLive: () => Promise<boolean>
  /** Runs reads of the contract, four at a time. */
  readonly inTurn: <Answer>(read: () => Promise<Answer>) => Promise<Answer>
  /**
   * `prepare` throws while nothing has been sent. An earlier one about the same post that may still land comes first,
   * also after a reload. Never throws.
   */
  readonly send: (
    persona: Persona,
    options: SendOptions,
    prepare: (sender: Hex) => SaleCall | Promise<SaleCall>,
  ) => Promise<EvmOutcome>
}

/** A contract that sells copies of posts: what buying from it and reading it have in common. */
export function saleContract(terms: Terms): SaleContract {
  const { address, gas, signer, notLive, tooMuchGas, reasonOf } = terms
  const isLive = liveCheck(address)

  const send: SaleContract['send'] = async (persona, { onProgress }, prepare) => {
    const { keyring, accountId, persona: number } = persona
    if (!address || !(await isLive(true))) throw new UserError(notLive())
    const sender = await personaAddress(persona)
    const { data, value = 0n } = await prepare(sender)
    const subject = data.slice(...SUBJECT)
    const sendIt = () =>
      sendAsPersona(persona, {
        onProgress,
        call: { to: address, data, value },
        gas,
        record: { ...nativePayment(monadChain(), address, value), use: 'post' },
        once: `sale ${address} ${subject}`,
        wouldRevert: (reason, _, selector = '0x') => reasonOf(new Error(`${reason} ${selector}`)),
        tooMuchGas: tooMuchGas(),
        sign: (transaction) => keyring[signer](accountId, number, transaction),
      })
    // Another tab that was pressed at the same moment has written nothing down yet.
    return withLockIfFree(`zelvar-sale ${sender} ${address} ${subject}`, sendIt, () => unsent(earlierOpen()))
  }

  return {
    isLive: () => isLive(),
    inTurn: atMost(READS_AT_ONCE),
    send: (persona, options, prepare) =>
      payOnce(options.intent, () =>
        send(persona, options, prepare).catch((error: unknown) => {
          const reason = isUserError(error) ? undefined : reasonOf(error)
          return unsent(reason === undefined ? error : new UserError(reason, { cause: error }))
        }),
      ),
  }
}

/** The first argument of every call says what it is about: a post's id or root. */
const SUBJECT = [10, 74] as const

const earlierOpen = () => new UserError(t('earlierOpen'), { code: 'earlier-open' })
