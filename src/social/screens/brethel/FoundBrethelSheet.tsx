/*
 * Collects the charter of a new group and sends it through foundBrethel. The name, the description
 * and the choice of who may join are drafts from useDraftText, so they outlive the sheet and are
 * emptied only when the action is done. The charter is worked out on each render from those
 * drafts, and the same cleaned name decides whether the button is ready and what is sent. The
 * outcome passes through nameEarlier before useAction gets it, so that one error can be told in
 * words that fit a group.
 */
import { useAction } from '#app/ui/flow/useAction.ts'
import { Segments } from '#app/ui/Segments.tsx'
import { TextArea } from '#app/ui/TextArea.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { sanitizeText } from '#core/social/cleanText.ts'
import { BRETHEL_ABOUT_MAX, BRETHEL_NAME_MAX, BRETHEL_NAME_MIN } from '#core/social/records/payloads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import { isUserError, UserError } from '#lib/UserError.ts'
import { showSocialFx } from '#social/celebrate/showSocialFx.ts'
import { foundBrethel } from '#social/graph/brethels.ts'
import type { InscribeOutcome } from '#social/inscription/inscribePost.ts'
import { Points } from '#social/screens/sales/Points.tsx'
import { WriteSheet } from '#social/screens/sales/WriteSheet.tsx'
import { useDraftText } from '#social/screens/useDraftText.ts'
import { useSection } from '#social/screens/useSection.ts'

import { brethelT, useBrethelT } from './texts.ts'

/** The charter never changes. */
export function FoundBrethelSheet({
  onClose,
  onFounded,
}: {
  onClose: () => void
  onFounded: (id: Hex) => void
}) {
  const t = useBrethelT()
  const { writer } = useSection()
  const [typedName, setName] = useDraftText('brethel name')
  const [typedAbout, setAbout] = useDraftText('brethel about')
  // Kept like the words: it can't be changed afterwards.
  const [who, setWho] = useDraftText('brethel who', 'anyone')
  const action = useAction<{ readonly id: Hex }>({
    onDone: ({ id }) => {
      showSocialFx(t('bhl.found.done'), t('bhl.found.doneSub'), 'light')
      setName('')
      setAbout('')
      setWho('')
      // The id is used as a plain string from here on, in query keys among others, where the same
      // hex in another case would be a different key.
      onFounded(id.toLowerCase() as Hex)
    },
  })
  // Only 'anyone' makes the group open: any other value of who founds it as invite-only.
  const charter = {
    name: sanitizeText(typedName, BRETHEL_NAME_MAX),
    about: sanitizeText(typedAbout, BRETHEL_ABOUT_MAX),
    open: who === 'anyone',
  }
  // The minimum is checked on the cleaned name, not on what was typed. Spreading it counts code
  // points, so an emoji made of two UTF-16 units counts as one character.
  return (
    <WriteSheet
      title={t('bhl.found.title')}
      action={action}
      button={t('bhl.found.go')}
      doing={t('bhl.found.busy')}
      missing={[...charter.name].length < BRETHEL_NAME_MIN}
      onConfirm={() =>
        action.run((onProgress) => foundBrethel(writer, charter, { onProgress }).then(nameEarlier))
      }
      onClose={onClose}
    >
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
      <Points points={[t('bhl.found.rule1'), t('bhl.found.rule2'), t('bhl.found.rule3')]} />
    </WriteSheet>
  )
}

/** The general sentence sends people to their balances, which say nothing of a group. */
function nameEarlier(outcome: InscribeOutcome): InscribeOutcome {
  // Both conditions must hold, and other outcomes go through untouched. The new error keeps the
  // code 'earlier-landed', so code that tests for it still recognises the case while the person
  // reads the sentence about groups.
  const isEarlier = outcome.is === 'unsent' && isUserError(outcome.error, 'earlier-landed')
  return isEarlier
    ? unsent(new UserError(brethelT('bhl.found.earlier'), { code: 'earlier-landed' }))
    : outcome
}
