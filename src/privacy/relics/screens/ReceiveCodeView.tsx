/*
 * Shows the account's next free receive code as a QR code and as text to copy. With gcTime at 0
 * the result is dropped when the view is left, so coming back runs the lookup again.
 */
import { useQuery } from '@tanstack/react-query'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { QrCode } from '#app/ui/QrCode.tsx'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { confidentialV2Keys } from '#privacy/confidential/keys.ts'
import { nextReceiveCode } from '#privacy/relics/scanRelics.ts'

import { useCdrT } from './texts.ts'

/** Looked up each time it is shown: a code that has taken its NFT is spent. */
export function ReceiveCodeView({ owner }: { owner: ConfidentialOwner }) {
  const t = useCdrT()
  const { data, error } = useQuery({
    queryKey: ['cindreval-code', owner.account.id],
    // If receive slots 0 to 2 are used, the code is for slot 3, and slot 2 is first confirmed as
    // used by asking the nodes again. If they don't agree, this throws, and the error is shown in
    // place of a code.
    queryFn: async () => (await nextReceiveCode((await confidentialV2Keys(owner)).secret)).code,
    gcTime: 0,
    retry: false,
  })
  return (
    <>
      <p className="z-text">{renderRichText(t('cdr.receive.note'), { b: (words) => <b>{words}</b> })}</p>
      {!data && !error && <GhostRows count={1} />}
      {error && <Notice tone="bad">{humanizeError(error)}</Notice>}
      {data && (
        <div className="z-pane z-pane--pad z-stack">
          <QrCode text={data} label={t('cdr.receive.qr')} paper />
          <CopyRow label={t('cdr.receive.label')} value={data} code />
        </div>
      )}
    </>
  )
}
