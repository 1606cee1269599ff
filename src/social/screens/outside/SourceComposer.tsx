/*
 * Writes one text to those linked networks that can be posted to, and shows how each of them
 * fared. `useCrosspost` holds the draft, the networks switched off and the sending; what is
 * offered, still open and chosen is worked out from it on each render. A network that has the post
 * drops out of the targets, so pressing again after a partial failure reaches only the rest.
 */
import { Button } from '#app/ui/Button.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PostWriter } from '#app/ui/talk/PostWriter.tsx'
import { sourceErrorDict } from '#social/sources/errorTexts.ts'
import { canPostTo } from '#social/sources/SourceAdapter.ts'
import { sourceAdapter } from '#social/sources/sourceAdapters.ts'
import { sourceEnv } from '#social/sources/sourceEnv.ts'
import { sourceErrorText } from '#social/sources/SourceError.ts'
import { useSourcesStore } from '#social/sources/store/useSourcesStore.ts'

import { useOutsideT } from './texts.ts'
import { fatesOf, useCrosspost } from './useCrosspost.ts'

const TEXT_MAX = 5000
const SHORT = 80

/** One plain text for several networks at once. Nothing of it is written on chain. */
export function SourceComposer() {
  const t = useOutsideT()
  const say = sourceErrorDict.useT()
  const accounts = useSourcesStore((store) => store.accounts)
  const draft = useCrosspost()
  const { text, off, posting, write, toggle, post } = draft
  const offered = accounts
    .map(({ source }) => sourceAdapter(source))
    .filter((adapter) => canPostTo(adapter, sourceEnv()))
  // After the hooks, which have to run in each render.
  if (offered.length === 0) return null

  const fates = fatesOf(draft)
  const withFate = (fate: string) => offered.filter(({ id }) => fates[id]?.is === fate)
  const posted = withFate('posted')
  // Untried and failed networks may be sent to. An unsure one is left out, because the post may
  // have arrived and a second try could double it.
  const left = offered.filter(({ id }) => fates[id] === undefined || fates[id].is === 'failed')
  const targets = left.filter(({ id }) => !off.includes(id))
  // Counts code points, not UTF-16 units, so a simple emoji is 1 here where `length` gives 2.
  const count = [...text.trim()].length
  // The first target that is too small, not the strictest. With limits of 500 and 300 in that
  // order, 520 characters are reported as 20 too many; cut to 490, they are 190 too many for the
  // second.
  const tooShort = targets.find(({ maxChars }) => maxChars < count)
  return (
    <PostWriter
      label={t('cmp.ph')}
      value={text}
      onChange={write}
      maxLength={TEXT_MAX}
      rows={text.length > SHORT ? 4 : 2}
      disabled={posting}
      cost={
        tooShort ? t('cmp.over', { n: count - tooShort.maxChars, name: tooShort.name }) : count > 0 && count
      }
      button={
        text && (
          <Button
            busy={posting}
            disabled={count === 0 || targets.length === 0 || tooShort !== undefined}
            onClick={() => void post(targets.map(({ id }) => id))}
          >
            {t('cmp.post')}
          </Button>
        )
      }
    >
      {/* An empty field leaves the room to the posts. */}
      {text && (
        <Choices
          label={t('cmp.to')}
          choices={offered.map(({ id, name }) => {
            // Ticked off and locked, but no longer among the chosen, which are only the targets
            // still open.
            const isThere = fates[id]?.is === 'posted'
            return {
              id,
              text: name,
              mark: isThere && <Icon name="check" small />,
              disabled: posting || isThere,
            }
          })}
          chosen={targets.map(({ id }) => id)}
          onChoose={toggle}
        />
      )}
      {withFate('failed').map(({ id, name }) => {
        const fate = fates[id]
        // `withFate` compares plain strings and tells the compiler nothing, so the type is
        // narrowed here to reach `why`.
        if (fate?.is !== 'failed') return null
        return (
          <Notice key={id} tone="bad">
            {t('cmp.failed', { name, why: sourceErrorText(say, fate.why) })}
          </Notice>
        )
      })}
      {withFate('unsure').map(({ id, name }) => (
        <Notice key={id} tone="wait">
          {t('cmp.unsure', { name })}
        </Notice>
      ))}
      {posted.length > 0 && (
        <Notice tone="good">{t('cmp.has', { names: posted.map(({ name }) => name).join(', ') })}</Notice>
      )}
    </PostWriter>
  )
}
