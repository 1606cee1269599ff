/*
 * Lets a persona write or replace its name and bio in a sheet. The two typed texts are kept as
 * drafts, and each render derives from them the cleaned record that is tested for a name and
 * handed to setProfile. Once the write is done, the action's callback tells the user, empties the
 * drafts and passes the record to the parent, which is left to close the sheet.
 */
import { useAction } from '#app/ui/flow/useAction.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { sanitizeText } from '#core/social/cleanText.ts'
import { PROFILE_BIO_MAX, PROFILE_NAME_MAX, type Profile } from '#core/social/records/payloads.ts'
import { showSocialFx } from '#social/celebrate/showSocialFx.ts'
import { setProfile } from '#social/graph/profiles.ts'
import { Points } from '#social/screens/sales/Points.tsx'
import { WriteSheet } from '#social/screens/sales/WriteSheet.tsx'
import { useDraftText } from '#social/screens/useDraftText.ts'
import { useSection } from '#social/screens/useSection.ts'

import { useIdentityT } from './texts.ts'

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
  const { writer } = useSection()
  const [typedName, setName] = useDraftText('profile name', profile?.name)
  const [typedBio, setBio] = useDraftText('profile bio', profile?.bio)
  // The missing-name test, the write and onSaved all use this cleaned record, not the raw text. A
  // name that cleans down to nothing blocks the confirmation, while an empty bio is let through.
  const next = {
    name: sanitizeText(typedName, PROFILE_NAME_MAX),
    bio: sanitizeText(typedBio, PROFILE_BIO_MAX),
  }
  const action = useAction({
    onDone: () => {
      // Replacing a profile gets only a short toast. A first profile gets the full effect with the
      // name in it.
      if (profile) toast(t('prof.replaced'), 'info', 4000)
      else showSocialFx(t('prof.lit'), next.name, 'light')
      // Emptying the drafts does not touch `next`, a constant of this render, so onSaved below
      // still gets the saved texts.
      setName('')
      setBio('')
      onSaved(next)
    },
  })
  return (
    <WriteSheet
      title={t(profile ? 'prof.sheet.change' : 'prof.sheet.carry')}
      label={t('prof.sheet.aria')}
      action={action}
      button={t(profile ? 'prof.sheet.replace' : 'prof.sheet.lightIt')}
      doing={t('prof.sheet.busy')}
      missing={next.name === ''}
      onConfirm={() => action.run((onProgress) => setProfile(writer, next, { onProgress }))}
      onClose={onClose}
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
      <Points points={[t('prof.sheet.rule1'), t('prof.sheet.rule2'), t('prof.sheet.rule3')]} />
    </WriteSheet>
  )
}
