/*
 * Looks up what a relic key holds and then offers to claim it or release it. The typed text, the
 * result and the error belong together: any change to the text clears the other two, so a relic
 * found for one key isn't offered under another. Choosing one of the two ways opens the sheet that
 * carries it out.
 */
import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { useRun } from '#app/ui/useRun.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { KeyInput } from '#privacy/offlineKeys/KeyInput.tsx'
import { type FoundRelic, lookUpRelicKey } from '#privacy/relics/relicKeys.ts'

import { RelicRow } from './RelicRow.tsx'
import { type RelicArt, showRelic } from './relicArt.ts'
import { startsWith } from './startsWith.ts'
import { TakeSheet } from './TakeSheet.tsx'
import { useCdrT } from './texts.ts'

export function RelicKeyView({
  owner,
  art,
  onFound,
  onTaken,
}: {
  owner: ConfidentialOwner
  art: RelicArt | undefined
  /** Called when the relic is found, which may be newer than the pictures that were read. */
  onFound: () => void
  onTaken: () => void
}) {
  const t = useCdrT()
  const [text, setText] = useState('')
  // Three states: undefined before a lookup, null when the lookup found nothing, and otherwise the
  // relic with its secret. The look button shows only for undefined, the notice only for null.
  const [found, setFound] = useState<FoundRelic | null>()
  const [problem, setProblem] = useState<string>()
  const [taking, setTaking] = useState<'claim' | 'release'>()
  const looking = useRun()
  const look = async () => {
    try {
      // The input is disabled while this runs, so the answer still belongs to the text on screen.
      // If the lookup throws, found stays undefined and the look button remains for another try.
      setFound(await lookUpRelicKey(text))
      onFound()
    } catch (error) {
      setProblem(humanizeError(error))
    }
  }
  return (
    <>
      <p className="z-text">{t('cdr.key.note', { cost: t('cdr.cost') })}</p>
      <KeyInput
        value={text}
        onChange={(typed) => {
          setText(typed)
          setFound(undefined)
          setProblem(undefined)
        }}
        placeholder="relic1-…"
        accept={startsWith('relic1-')}
        disabled={looking.busy}
        error={problem}
      />
      {found === undefined && (
        <BigButton busy={looking.busy} disabled={text.trim() === ''} onClick={() => void looking.run(look)}>
          {t('cdr.key.look')}
        </BigButton>
      )}
      {found === null && <Notice icon="info">{t('cdr.key.gone')}</Notice>}
      {found && (
        <>
          <RelicRow shown={showRelic(found.relic, art)} />
          <BigButton onClick={() => setTaking('claim')}>{t('cdr.key.claim')}</BigButton>
          <BigButton variant="ghost" onClick={() => setTaking('release')}>
            {t('cdr.key.release')}
          </BigButton>
        </>
      )}
      {found && taking && (
        <TakeSheet
          owner={owner}
          found={found}
          shown={showRelic(found.relic, art)}
          into={taking}
          onClose={() => {
            // Runs at every close, also when nothing was taken. The parent only reads its data
            // again, so that costs no more than a read.
            setTaking(undefined)
            onTaken()
          }}
        />
      )}
    </>
  )
}
