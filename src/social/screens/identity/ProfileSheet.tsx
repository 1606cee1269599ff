import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { sanitizeText } from '#core/social/cleanText.ts'
import { PROFILE_BIO_MAX, PROFILE_NAME_MAX, type Profile } from '#core/social/records/payloads.ts'
import { showSocialFx } from '#social/celebrate/showSocialFx.ts'
import { setProfile } from '#social/graph/profiles.ts'
import { useSection } from '#social/screens/useSection.ts'

import { useIdentityT } from './texts.ts'

/** Gives the persona a name, or another one. */
export function ProfileSheet({
  profile,
  onClose,
  onSaved,
}: {
  profile: Profile | undefined
  onClose: () => void
  onSaved: (profile: Profile) => void
}) {
  const t = useIdentityT()
  const common = useCommonT()
  const { writer } = useSection()
  const [typedName, setName] = useState(profile?.name ?? '')
  const [typedBio, setBio] = useState(profile?.bio ?? '')
  const next = {
    name: sanitizeText(typedName, PROFILE_NAME_MAX),
    bio: sanitizeText(typedBio, PROFILE_BIO_MAX),
  }
  const action = useAction({
    onDone: () => {
      if (profile) toast(t('prof.replaced'), 'info', 4000)
      else showSocialFx(t('prof.lit'), next.name, 'light')
      onSaved(next)
    },
  })
  const close = useBusyClose(onClose, action.busy)
  const bold = { b: (words: string) => <b>{words}</b> }
  return (
    <BottomSheet
      title={t(profile ? 'prof.sheet.change' : 'prof.sheet.carry')}
      label={t('prof.sheet.aria')}
      onClose={close}
    >
      <TextField
        label={t('prof.sheet.name')}
        placeholder={t('prof.sheet.namePh')}
        maxLength={PROFILE_NAME_MAX}
        disabled={action.blocked}
        value={typedName}
        onChange={setName}
      />
      <TextField
        label={t('prof.sheet.about')}
        placeholder={t('prof.sheet.aboutPh')}
        maxLength={PROFILE_BIO_MAX}
        disabled={action.blocked}
        value={typedBio}
        onChange={setBio}
      />
      <div className="z-note">
        <p>{renderRichText(t('prof.sheet.rule1'), bold)}</p>
        <p>{renderRichText(t('prof.sheet.rule2'), bold)}</p>
        <p>{renderRichText(t('prof.sheet.rule3'), bold)}</p>
      </div>
      {action.problem && <Notice tone={action.blocked ? 'wait' : 'bad'}>{action.problem}</Notice>}
      <BigButton
        busy={action.busy}
        disabled={next.name === '' || (action.blocked && !action.busy)}
        onClick={() => action.run((onProgress) => setProfile(writer, next, { onProgress }))}
      >
        {t(action.busy ? 'prof.sheet.busy' : profile ? 'prof.sheet.replace' : 'prof.sheet.lightIt')}
      </BigButton>
      <BigButton variant="plain" disabled={action.busy} onClick={close}>
        {common('act.cancel')}
      </BigButton>
    </BottomSheet>
  )
}
