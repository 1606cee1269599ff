/*
 * Edits the feed recipe in its store, where each control writes its own part as soon as it is
 * touched. The text fields keep what was typed in a state of their own, filled only when they
 * mount, so they wouldn't notice a recipe that is exchanged as a whole. Pasting one and resetting
 * therefore both raise `round`, the key of the group, and React builds the fields anew from the
 * new recipe. `PasteField` learns from the answer of `use` whether to show an error.
 */
import { useState } from 'react'

import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { More } from '#app/ui/More.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { parseWords, RECIPE_NAME_MAX } from '#social/sources/recipes/feedRecipe.ts'
import { decodeRecipe, RECIPE_LINK_MAX, recipeLink } from '#social/sources/recipes/recipeCode.ts'
import { useFeedRecipeStore } from '#social/sources/recipes/useFeedRecipeStore.ts'
import { sourceAdapter } from '#social/sources/sourceAdapters.ts'
import type { SourceId } from '#social/sources/SourcePost.ts'
import { useSourcesStore } from '#social/sources/store/useSourcesStore.ts'

import { HiddenPosts } from './HiddenPosts.tsx'
import { useOutsideT } from './texts.ts'

/** Changes the rules for outside posts. Each change holds at once, so there is nothing to save. */
export function FeedRulesPanel({ onClose }: { onClose: () => void }) {
  const t = useOutsideT()
  const { recipe, set, replace, reset } = useFeedRecipeStore()
  // Mapped outside the selector: inside, it would hand back a new array each time, which the store
  // takes for a change.
  const linked = useSourcesStore((store) => store.accounts).map(({ source }) => source)
  /** The fields begin anew after the whole recipe was exchanged. */
  const [round, setRound] = useState(0)
  // The recipe names the networks left out, not those taken in, so a newly linked one takes part
  // without any change to it.
  const toggle = (id: SourceId) => {
    const others = recipe.skip.filter((one) => one !== id)
    // A shorter list shows that the id was in it. With a and b skipped, toggling a leaves b, and
    // toggling c finds nothing to remove and gives a, b, c.
    set({ skip: others.length < recipe.skip.length ? others : [...others, id] })
  }
  const use = (pasted: string) => {
    const theirs = decodeRecipe(pasted)
    // Text that can't be decoded leaves the present recipe as it was.
    if (!theirs) return false
    replace(theirs)
    // The paste field lies in the same group, so it comes back empty as well.
    setRound(round + 1)
    toast(t('feed.applied'), 'positive', 3000)
    return true
  }
  return (
    <BottomSheet title={t('feed.title')} onClose={onClose}>
      <p className="z-note">{t('feed.intro')}</p>
      <div key={round} className="z-group">
        <Segments
          label={t('feed.mix')}
          choices={[
            { id: 'even', text: t('feed.mix.even') },
            { id: 'newest', text: t('feed.mix.newest') },
          ]}
          chosen={recipe.mix}
          onChoose={(mix) => set({ mix })}
        />
        {recipe.mix === 'even' && <p className="z-note">{t('feed.mix.evenNote')}</p>}
        {linked.length > 1 && (
          <Choices
            label={t('feed.networks')}
            choices={linked.map((id) => ({ id, text: sourceAdapter(id).name }))}
            chosen={linked.filter((id) => !recipe.skip.includes(id))}
            onChoose={toggle}
          />
        )}
        <FeedWordsField label={t('feed.mute')} words={recipe.mute} onChange={(mute) => set({ mute })} />
        <FeedWordsField label={t('feed.must')} words={recipe.must} onChange={(must) => set({ must })} />
        <Check checked={recipe.picturesOnly} onChange={(picturesOnly) => set({ picturesOnly })}>
          {t('feed.pictures')}
        </Check>
        <Check checked={recipe.noReposts} onChange={(noReposts) => set({ noReposts })}>
          {t('feed.noReposts')}
        </Check>
        <HiddenPosts />
        <More title={t('feed.sharing')}>
          <div className="z-group">
            <NameField name={recipe.name} onChange={(name) => set({ name })} />
            <Button
              intent="ghost"
              icon="link"
              onClick={() => void copyText(recipeLink(recipe), t('feed.shareLabel'))}
            >
              {t('feed.share')}
            </Button>
            <PasteField onPaste={use} />
          </div>
        </More>
      </div>
      <Button
        intent="plain"
        onClick={() => {
          reset()
          // Without this the words and the name would go on showing the old recipe.
          setRound(round + 1)
        }}
      >
        {t('feed.reset')}
      </Button>
    </BottomSheet>
  )
}

/**
 * Limits the text as typed, commas and spaces included, not the number of words.
 */
const WORDS_TEXT_MAX = 1800

/** Shows the words as they were understood once the person has left the field. */
function FeedWordsField({
  label,
  words,
  onChange,
}: {
  label: string
  words: readonly string[]
  onChange: (words: readonly string[]) => void
}) {
  const t = useOutsideT()
  const [text, setText] = useState(words.join(', '))
  // `words` is by now what the last keystroke was parsed into, so this shows what the recipe
  // really holds.
  const tidy = () => setText(words.join(', '))
  return (
    <TextField
      label={label}
      placeholder={t('feed.wordsPh')}
      verbatim
      purpose="text"
      maxLength={WORDS_TEXT_MAX}
      value={text}
      onChange={(next) => {
        // The field keeps the text as typed while the recipe gets the parsed words. Joined words
        // bring commas and spaces of their own, and putting them back on each keystroke could
        // change the text under the cursor.
        setText(next)
        onChange(parseWords(next))
      }}
      onEnter={tidy}
      onLeave={tidy}
    />
  )
}

function NameField({ name, onChange }: { name: string; onChange: (name: string) => void }) {
  const t = useOutsideT()
  // Read once, on mounting. A name that comes with a pasted recipe appears through the new
  // `round`.
  const [text, setText] = useState(name)
  return (
    <TextField
      label={t('feed.name')}
      maxLength={RECIPE_NAME_MAX}
      value={text}
      onChange={(next) => {
        setText(next)
        onChange(next)
      }}
    />
  )
}

/** `onPaste` says whether it was a recipe. */
function PasteField({ onPaste }: { onPaste: (text: string) => boolean }) {
  const t = useOutsideT()
  const [text, setText] = useState('')
  const [isBad, setIsBad] = useState(false)
  const use = () => {
    // Blank text is neither passed on nor called bad, which matters for Enter, as the button is
    // disabled then.
    if (text.trim() !== '') setIsBad(!onPaste(text))
  }
  return (
    <TextField
      label={t('feed.paste')}
      verbatim
      maxLength={RECIPE_LINK_MAX + 100}
      value={text}
      onChange={(next) => {
        setText(next)
        // The complaint was about the former text and goes with the first change to it.
        setIsBad(false)
      }}
      onEnter={use}
      error={isBad && t('feed.bad')}
      after={
        <Button intent="plain" disabled={text.trim() === ''} onClick={use}>
          {t('feed.use')}
        </Button>
      }
    />
  )
}
