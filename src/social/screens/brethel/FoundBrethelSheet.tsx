import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { TextArea } from '#app/ui/TextArea.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { sanitizeText } from '#core/social/cleanText.ts'
import { BRETHEL_ABOUT_MAX, BRETHEL_NAME_MAX, BRETHEL_NAME_MIN } from '#core/social/records/payloads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { showSocialFx } from '#social/celebrate/showSocialFx.ts'
import { foundBrethel } from '#social/graph/brethels.ts'
import { useSection } from '#social/screens/useSection.ts'

import { useBrethelT } from './texts.ts'

/** Founds a group. Its charter never changes. */
export function FoundBrethelSheet({
  onClose,
  onFounded,
}: {
  onClose: () => void
  onFounded: (id: Hex) => void
}) {
  const t = useBrethelT()
  const common = useCommonT()
  const { writer } = useSection()
  const [typedName, setName] = useState('')
  const [typedAbout, setAbout] = useState('')
  const [who, setWho] = useState<'anyone' | 'invited'>('anyone')
  const action = useAction<{ readonly id: Hex }>({
    onDone: ({ id }) => {
      showSocialFx(t('bhl.found.done'), t('bhl.found.doneSub'), 'light')
      onFounded(id.toLowerCase() as Hex)
    },
  })
  const close = useBusyClose(onClose, action.busy)
  const charter = {
    name: sanitizeText(typedName, BRETHEL_NAME_MAX),
    about: sanitizeText(typedAbout, BRETHEL_ABOUT_MAX),
    open: who === 'anyone',
  }
  const bold = { b: (words: string) => <b>{words}</b> }
  return (
    <BottomSheet title={t('bhl.found.title')} onClose={close}>
      <TextField
        label={t('bhl.found.name')}
        placeholder={t('bhl.found.namePh')}
        maxLength={BRETHEL_NAME_MAX}
        disabled={action.blocked}
        value={typedName}
        onChange={setName}
      />
      <TextArea
        label={t('bhl.found.about')}
        placeholder={t('bhl.found.aboutPh')}
        maxLength={BRETHEL_ABOUT_MAX}
        rows={2}
        value={typedAbout}
        onChange={setAbout}
      />
      <div className="z-field">
        <p className="z-note">{t('bhl.found.who')}</p>
        <Segments
          label={t('bhl.found.who')}
          choices={(['anyone', 'invited'] as const).map((id) => ({ id, text: t(`bhl.found.${id}`) }))}
          chosen={who}
          onChoose={setWho}
          disabled={action.blocked}
        />
      </div>
      <div className="z-note">
        <p>{renderRichText(t('bhl.found.rule1'), bold)}</p>
        <p>{renderRichText(t('bhl.found.rule2'), bold)}</p>
        <p>{renderRichText(t('bhl.found.rule3'), bold)}</p>
      </div>
      {action.problem && <Notice tone={action.blocked ? 'wait' : 'bad'}>{action.problem}</Notice>}
      <BigButton
        busy={action.busy}
        disabled={[...charter.name].length < BRETHEL_NAME_MIN || (action.blocked && !action.busy)}
        onClick={() => action.run((onProgress) => foundBrethel(writer, charter, { onProgress }))}
      >
        {t(action.busy ? 'bhl.found.busy' : 'bhl.found.go')}
      </BigButton>
      <BigButton variant="plain" disabled={action.busy} onClick={close}>
        {common('act.cancel')}
      </BigButton>
    </BottomSheet>
  )
}
