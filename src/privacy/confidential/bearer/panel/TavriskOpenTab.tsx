import { useState } from 'react'
import { isAddressEqual } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import type { OpenAccount } from '#privacy/confidential/account/readConfidentialAccount.ts'
import { type TavriskKey, tavriskFromText } from '#privacy/confidential/bearer/tavriskKey.ts'
import { readTavriskAccount, tavriskExists } from '#privacy/confidential/bearer/tavriskReads.ts'
import { bearerT } from '#privacy/confidential/bearer/texts.ts'
import { CONFIDENTIAL_TOKENS, type ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'
import { version3 } from '#privacy/confidential/v3/version3.ts'
import { KeyForm } from '#privacy/offlineKeys/KeyForm.tsx'

import { OpenedTavrisk } from './OpenedTavrisk.tsx'
import { readOwnBalance } from './readFunds.ts'
import { tavT, useTavT } from './texts.ts'

export interface Opened {
  readonly tavrisk: TavriskKey
  readonly token: ConfidentialToken
  readonly wrapper: Hex
  readonly read: OpenAccount
  /** The money can go into the person's own private balance. */
  readonly canHide: boolean
}

export function TavriskOpenTab({ owner }: { owner: ConfidentialOwner }) {
  const t = useTavT()
  const [opened, setOpened] = useState<Opened>()
  if (opened)
    return (
      <OpenedTavrisk
        owner={owner}
        opened={opened}
        onReload={async () => setOpened(await openTavrisk(owner, opened.tavrisk))}
        onLeave={() => setOpened(undefined)}
      />
    )
  return (
    <>
      <p className="z-text">{t('tav.open.hint')}</p>
      <KeyForm
        placeholder="tavrisk3-…"
        button={t('tav.open.cta')}
        open={async (text) => setOpened(await openTavrisk(owner, tavriskFromText(text)))}
      />
    </>
  )
}

async function openTavrisk(owner: ConfidentialOwner, tavrisk: TavriskKey): Promise<Opened> {
  const token = CONFIDENTIAL_TOKENS.find((one) => isAddressEqual(one.token, tavrisk.token))
  if (!token) throw new UserError(tavT('tav.err.tokenUnlisted'))
  if (!(await tavriskExists(tavrisk))) throw new UserError(bearerT('noTavrisk'))
  const wrapper = await version3.wrapperFor(token.token)
  if (!wrapper) throw new UserError(tavT('tav.err.noWrapper', { hidden: token.hidden }))
  const [read, own] = await Promise.all([
    readTavriskAccount(tavrisk, wrapper),
    readOwnBalance(owner).catch(() => 'off'),
  ])
  return { tavrisk, token, wrapper, read, canHide: own === 'ready' }
}
